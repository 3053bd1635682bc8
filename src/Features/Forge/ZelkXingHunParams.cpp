/*
 * Gathers the star soul rules from the client's data into one value, taking the tables and the
 * formula file one after the other. A standard exception on the way does not leave Load: its text
 * ends up in Source, which otherwise tells how much was loaded.
 */
#include "Features/Forge/ZelkXingHunParams.h"

#include "Base/Format.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"

namespace Zelk::XingHun {

namespace ZelkClientData = Game::ZelkClientData;

ZelkXingHunParams ZelkXingHunParams::Load()
{
    ZelkXingHunParams params;
    const auto read = []<typename Table>(Table& into, std::string_view name) {
        if (const auto table = ZelkClientData::Table(name))
            into = Table::FromBin(*table);
    };
    // What was read before a throw is kept, so an error in Shop still leaves Update and Pan
    // filled.
    try {
        read(params.Update, "XingHunUpdateTable");
        read(params.Pan, "XingPanDataTable");
        read(params.Shop, "AuguryShopScoreTable");
        if (ZelkClientData::Find("erdata/FormulaParameter.cfg")) {
            params.CfgLoaded = true;
            params.Cfg = GameData::Tables::XingHunConfig::From(Game::ZelkFormulaCfg::File());
        }
        params.Source = Base::Format("XingHunUpdate {0}, XingPanData {1}, dükkân {2}, cfg {3}", params.Update.Count(),
                                     params.Pan.Count(), params.Shop.Count(), params.CfgLoaded ? "var" : "yok");
    } catch (const std::exception& error) {
        params.Source = Base::Format("okuma hatası: {0}", error.what());
    }
    return params;
}

}
