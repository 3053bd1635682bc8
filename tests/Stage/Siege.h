#pragma once

class PlayedGame;

/// Gathers so many players around the own one, in armour, with weapons, titles and guilds. From then on they run, strike, cast,
/// suffer states and talk by themselves; nobody dies.
void StageSiege(PlayedGame& game, int players);
