#include <Thessow/VoskAVReader.h>

// PLACEHOLDER: nothing is created yet.
int CreateHWThessowInstance(int, vosk::IVoskAVReader **)
{
    return 3;
}
int CreateSWThessowInstance(int, vosk::IVoskAVReader **)
{
    return 3;
}
int ReleaseHWThessowInstance(int, vosk::IVoskAVReader *)
{
    return 3;
}
int ReleaseSWThessowInstance(int, vosk::IVoskAVReader *)
{
    return 3;
}
