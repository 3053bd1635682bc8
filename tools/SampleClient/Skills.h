#pragma once

#include "Fragments.h"
#include "Texts.h"

namespace SampleClient {

/// A row of "skills.tsv". Its numbers are those of the first level.
struct SampleSkill {
    int32_t Id = 0;
    std::string Name,
        Kind;    // "enemy", "ground", "around", "self", "friend", "ally" (no stranger), "relive", "blink" or "passive"
    int32_t Levels = 1;
    float Range = 0, Radius = 0, Mp = 0, MpALevel = 0, Cooldown = 0, Time = 1;
    int32_t Power = 0, State = -1;
    float StateSeconds = 0;
    int32_t Bullet = -1, Icon = 0, Motion = 1;
    std::string Info;

    // Levels count from 1 here.
    int32_t Unit(int32_t level) const { return Id * 100 + level; }    // of its attack and its damage too
    float MpAt(int32_t level) const { return Mp + float(level - 1) * MpALevel; }
    static int32_t MoneyAt(int32_t level) { return 20 * level; }
    static int32_t ExpAt(int32_t level) { return 10 * (level - 1) * (level - 1); }
    int32_t NameId() const { return 50'000'000 + Id; }
    int32_t Graph() const { return 11'000 + Motion; }
    uint32_t Caps() const;
    bool Harms() const { return Kind == "enemy" || Kind == "ground" || Kind == "around"; }
};

/// The rule tables of "skills.tsv", and the libraries of "bullets.tsv" and of the figures in "professions.tsv".
std::vector<SampleSkill> WriteSkills(const Fragments& data, Texts& texts, const Path& client);

/// The client's own files of skills, states and experience, so that they agree with the rule tables.
void WriteSkillResources(const Fragments& data, const std::vector<SampleSkill>& skills, const Texts& texts, const Path& client,
                         const Path& folder);

std::vector<Zelk::Base::TextRow> RowsOf(const std::vector<Fragment>& fragments);    // good as long as the fragments

}
