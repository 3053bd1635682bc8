#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Scenes {

/// A scene and the rectangle that it takes in its section.
struct SectionUnit {
    uint32_t Version = 0;
    uint32_t SceneId = 0;
    bool SetPos = false;
    float Left = 0, Bottom = 0, Width = 0, Height = 0;
};

/// Where a section leads to one below it.
struct SectionPoint {
    uint32_t Version = 0;
    uint32_t ChildSectionId = 0;
    float ChildPosX = 0, ChildPosZ = 0;
};

struct SectionLabel {
    uint32_t Version = 0;
    int32_t Direction = 0;
    float U = 0, V = 0;
    uint32_t TextId = 0;
    int32_t Type = 0;
};

/// A region of the world map.
struct SectionInfo {
    static constexpr uint32_t None = 0xFFFFFFFF;

    uint32_t Id = 0;
    std::string EntryName;
    uint32_t Version = 0;
    float Width = 0, Height = 0;
    int32_t CenterIndex = 0;    // of the unit in the middle
    int32_t CenterSceneLeft = 0, CenterSceneBottom = 0;
    std::vector<SectionUnit> Units;
    uint32_t NameTextId = None;
    float Left = 0, Bottom = 0;
    uint32_t ParentSectionId = None;
    std::vector<SectionPoint> Points;
    uint32_t ImageId = None;
    std::vector<SectionLabel> Labels;
};

/// The regions of the world map (`Section.idx`). Never changes; safe to read from any thread.
class SectionLibrary {
public:
    static SectionLibrary Load(const std::filesystem::path& sectionIdxPath);
    static SectionInfo Parse(std::string_view payload, uint32_t id, std::string_view entryName);
    explicit SectionLibrary(std::vector<SectionInfo> sections);

    const std::vector<SectionInfo>& Sections() const { return _sections; }    // in library order, those with a repeated id too
    const SectionInfo* Find(uint32_t id) const;                               // the first one, or null

private:
    std::vector<SectionInfo> _sections;
    std::unordered_map<uint32_t, size_t> _byId;
};

}
