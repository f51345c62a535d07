#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>

namespace vosk {

// The player's state, the state that it is asked to reach, and the commands that ask for one.
enum PlayerState : std::uint32_t {
    WJ2_STATE_PLAYER_CLOSED = 0,
    WJ2_STATE_PLAYER_OPENED = 1,
    WJ2_STATE_PLAYER_PLAYING = 2,
    WJ2_STATE_PLAYER_PAUSE = 3,
    WJ2_STATE_PLAYER_BUFFERING = 4,
    WJ2_STATE_PLAYER_SEEKING = 5, // never a state
    WJ2_STATE_PLAYER_STOPPED = 6,
    WJ2_STATE_PLAYER_OPENING = 7, // never a request
};

// The commands that wait for the player thread. A command that a later one makes pointless is dropped.
class CommandList
{
public:
    void add(PlayerState command)
    {
        if (command == WJ2_STATE_PLAYER_STOPPED || command == WJ2_STATE_PLAYER_CLOSED)
            m_commands.clear();
        if (!m_commands.empty() && (m_commands.back() == command || replaces(command, m_commands.back())))
            m_commands.pop_back();
        if (command != WJ2_STATE_PLAYER_CLOSED)
            m_commands.push_back(command);
    }

    // A command waits until the previous request is settled, unless that takes as long as buffering does, or it stops.
    bool canTake(PlayerState request, PlayerState state) const
    {
        return !m_commands.empty() && (request == state || m_commands.front() == WJ2_STATE_PLAYER_STOPPED ||
                                       (request == WJ2_STATE_PLAYER_PLAYING && state == WJ2_STATE_PLAYER_BUFFERING) ||
                                       (request == WJ2_STATE_PLAYER_BUFFERING && state == WJ2_STATE_PLAYER_PAUSE));
    }

    PlayerState take()
    {
        const PlayerState command = m_commands.front();
        m_commands.pop_front();
        return command;
    }

    bool contains(PlayerState command) const
    {
        return std::find(m_commands.begin(), m_commands.end(), command) != m_commands.end();
    }

private:
    static bool replaces(PlayerState command, PlayerState last)
    {
        return (last == WJ2_STATE_PLAYER_BUFFERING && command == WJ2_STATE_PLAYER_SEEKING) ||
               (last == WJ2_STATE_PLAYER_PAUSE && command == WJ2_STATE_PLAYER_PLAYING) ||
               (last == WJ2_STATE_PLAYER_PLAYING && command == WJ2_STATE_PLAYER_PAUSE);
    }

    std::deque<PlayerState> m_commands;
};

} // namespace vosk
