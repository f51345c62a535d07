/*
 * Plays the player factory for tests: creation publishes the new player through a global, and
 * release logs both types before it deletes the player.
 */
#include "ScriptedPlayer.h"

ScriptedPlayer *scripted = nullptr;
std::vector<std::pair<uint32_t, uint32_t>> releases;

int CreatePlayerInstance(uint32_t type, IWJ2Player **player)
{
    *player = scripted = new ScriptedPlayer(type);
    return 0;
}

int ReleasePlayerInstance(uint32_t type, IWJ2Player *player)
{
    releases.emplace_back(static_cast<ScriptedPlayer *>(player)->type, type);
    if (player == scripted)
        scripted = nullptr;
    delete player;
    return 0;
}
