/*
 * Numbers the message types that travel in the 16-bit Type of NetMsgHeader. The enums are
 * unscoped, so a value goes into that field without a cast, and the namespace around each keeps
 * its names apart. The values are the protocol itself: changing one breaks the understanding with
 * the other side.
 */
#pragma once

#include <cstdint>

/// The messages of the login server, by who speaks with whom.
namespace Zelk::Protocol::EsLs {

namespace NetSysMsg {
enum : uint16_t {
    NET_MSG_HEART_GIBEUP = 100,
    NET_MSG_SERVER_DISCONNECT = 101,
    // NetMsgHeader::ValidateFromClient refuses types below this. NET_MSG_HEART at 1002 therefore
    // passes from a client, while 100 and 101 do not.
    MSG_USER_USE = 1000,    // the first that is no matter of the transport
    NET_MSG_HEART = 1002,
};
}

namespace ShellMsg {
enum : uint16_t {
    MSG_ShellToEs_RequestLsAddr = 10001,
    MSG_EsToShell_ResponseLsAddr = 10002,
    MSG_ShellToLs_RequestBattleFieldInfo = 10003,
    MSG_LsToShell_ResponseBattleFieldInfo = 10004,
    MSG_ShellToLs_RequestPatchLink = 10005,
    MSG_LsToShell_ResponsePatchLink = 10006,
    MSG_ShellToEs_RequestLsAddr2 = 10007,
    MSG_EsToShell_ResponseLsAddr2 = 10008,
    MSG_ShellToLs_Request_Fonts_Urls = 10009,
    MSG_LsToShell_Response_Fonts_Urls = 10010,
    MSG_ShellToLs_Request_Resource_Urls = 10011,
    MSG_LsToShell_Response_Resource_Urls = 10012,
    MSG_ShellToLs_Request_ZoneRoleNumber = 10013,
    MSG_LsToShell_Response_ZoneRoleNumber = 10014,
};
}

namespace ServerInnerMsg {
enum : uint16_t { MSG_LsToEs_InforeStatus = 15001, MSG_LsToEs_MyAddress = 15002 };
}

namespace LoginMsg {
enum : uint16_t {
    MSG_LoginToLs_ValidateUserAccount = 19001,
    MSG_LsToLogin_ValidateUserAccountBack = 19002,
    MSG_LsToLogin_AllowEnterGame = 19003,
    // Same number as the name above, so one switch cannot have a case for both.
    MSG_LsToLogin_JudgeSecCard = 19003,
    MSG_LsToLogin_NeedQueue = 19004,
    // Shares 19004 with MSG_LsToLogin_NeedQueue but goes the other way, so the direction tells
    // them apart.
    MSG_LoginToLs_VerifySecCard = 19004,
    MSG_LsToLogin_AllowEnterGame_SecCard = 19005,
    MSG_LsToLogin_NeedQueue_SecCard = 19006,
    MSG_LsToLogin_auth_ikey = 19007,
    MSG_LoginToLs_auth_ikey = 19008,
    MSG_LoginToLs_ValidateUserAccount_Ex = 19009,
    MSG_LsToLogin_ValidateUserAccountBack_Ex = 19010,
    MSG_LsToLogin_AllowEnterGame_Ex = 19011,
    MSG_LoginToLs_ValidateUserAccount_Turkey_Steam = 19012,
    MSG_LsToLogin_ValidateUserAccountBack_Turkey_Steam = 19013,
    MSG_LoginToLs_ValidateUserAccount_Turkey_Steam_EndSession = 19014,
};
}

}
