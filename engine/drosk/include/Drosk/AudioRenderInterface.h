#pragma once

#include <Ardley/GlobalConfigObserver.h>
#include <Ardley/MediaTypes.h>
#include <Ardley/Results.h>

namespace vosk {

class CVoskDemuxerMgr;
class CVoskTimeMgr;

// Receives what a player plays, for echo cancellation. It is called on the audio thread and must not call the player.
class IAudioPlayCallback
{
public:
    virtual int OnAudioPlayed(const std::uint8_t *data, int length) = 0;
    // The player releases the output, which plays nothing any more.
    virtual int OnAudioOutputRelease() = 0;

protected:
    ~IAudioPlayCallback() = default;
};

// A player's audio output. The handle of COssory::GetAudioOutputHandle points to one, and stays valid until the next
// call of that function or the end of the player.
class IVoskAudioRenderInterface : public GlobalConfigObserver
{
public:
    virtual int Initialize(const _tag_audio_info *info, CVoskDemuxerMgr *manager, CVoskTimeMgr *clock) = 0;
    virtual int Uninitialize() = 0;
    virtual int Play() = 0;
    virtual int Pause() = 0;
    virtual int Stop() = 0;
    virtual int GetVolume(int *volume) = 0;
    virtual int SetVolume(int, int) { return VERR_UNSUPPORTED; }
    virtual int Reserved() { return VERR_NONE; }
    virtual int SetConfig(unsigned, void *) { return VERR_NONE; }
    virtual int GetConfig(unsigned, void *) { return VERR_NONE; }
    // Refused once the player has released the output.
    virtual int RegisterPlayCallback(IAudioPlayCallback *) { return VERR_NONE; }
};

} // namespace vosk
