/*
 * Declares the readers with one common signature, so that a table can hold them as plain function
 * pointers. They return nothing: results and complaints both go through the reporter. A new reader
 * takes a declaration here, a body in the file named above its group, and an entry in the table
 * behind Find.
 */
#pragma once

#include "Net/NetReporter.h"

/// Turns game messages into their events: those that can be read without knowing the connection's state.
namespace Zelk::Net::GameEvents {

using Protocol::Game::SPackMessage;
using Reader = void (*)(const SPackMessage& msg, NetReporter& to);

// The result points to a plain function, so it may be kept for as long as the program runs.
Reader Find(uint16_t cmd);    // null when there is none

// Takes bytes and not characters: a text of three UTF-16 units is six bytes long.
std::string WholeText(std::string_view utf16);    // without the zeros at its end

// Objects: GameEvents.Units.cpp
void ObjectCommand(const SPackMessage& msg, NetReporter& to);
// Posts one event for each block it reads, so one message can lead to several.
void Properties(const SPackMessage& msg, NetReporter& to);

// GameEvents.Skills.cpp
void SkillList(const SPackMessage& msg, NetReporter& to);
void SkillStep(const SPackMessage& msg, NetReporter& to);
void SkillWindow(const SPackMessage& msg, NetReporter& to);
void SkillBook(const SPackMessage& msg, NetReporter& to);
void CooldownsCleared(const SPackMessage& msg, NetReporter& to);
void CooldownChanged(const SPackMessage& msg, NetReporter& to);
void Refused(const SPackMessage& msg, NetReporter& to);
void Abnormity(const SPackMessage& msg, NetReporter& to);

// GameEvents.Talk.cpp
void Inquiry(const SPackMessage& msg, NetReporter& to);
// The message itself is not read; its arrival is enough.
void InquiryEnd(const SPackMessage& msg, NetReporter& to);
// Posts either the pages of a shop or, with Para1 = 1, the end of the trade.
void Trade(const SPackMessage& msg, NetReporter& to);
void Chat(const SPackMessage& msg, NetReporter& to);
// The event has a text or the id of one, never both.
void NpcSay(const SPackMessage& msg, NetReporter& to);

// GameEvents.Player.cpp
void PlayerData(const SPackMessage& msg, NetReporter& to);
void TaskList(const SPackMessage& msg, NetReporter& to);
void Kill(const SPackMessage& msg, NetReporter& to);
void MoveGuide(const SPackMessage& msg, NetReporter& to);
void VipLevel(const SPackMessage& msg, NetReporter& to);
void ServerError(const SPackMessage& msg, NetReporter& to);

// GameEvents.Items.cpp
void GroundItem(const SPackMessage& msg, NetReporter& to);
void Money(const SPackMessage& msg, NetReporter& to);
void TradeResult(const SPackMessage& msg, NetReporter& to);
void ItemUpdate(const SPackMessage& msg, NetReporter& to);
void ItemMoves(const SPackMessage& msg, NetReporter& to);
void ItemsRemoved(const SPackMessage& msg, NetReporter& to);
void ReservedItemRemoved(const SPackMessage& msg, NetReporter& to);
void ItemCounts(const SPackMessage& msg, NetReporter& to);
void ItemPicked(const SPackMessage& msg, NetReporter& to);
void EnterCooldown(const SPackMessage& msg, NetReporter& to);

}
