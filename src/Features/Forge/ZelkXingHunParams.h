#pragma once

#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/XingHunConfig.h"
#include "GameData/Tables/XingHunUpdateTable.h"
#include "GameData/Tables/XingPanDataTable.h"

namespace Zelk::XingHun {

/// The rules of star souls. A table that the client lacks stays empty.
struct ZelkXingHunParams {
    GameData::Tables::XingHunUpdateTable Update;
    GameData::Tables::XingPanDataTable Pan;
    GameData::Tables::ExchangeTable Shop;
    GameData::Tables::XingHunConfig Cfg;
    bool CfgLoaded = false;
    std::string Source = "yüklenmedi";

    static ZelkXingHunParams Load();    // from the client's folder
};

}
