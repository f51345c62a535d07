#include <Brakka/VoskDisplay.h>

// PLACEHOLDER: nothing is created yet.
std::shared_ptr<vosk::DisplayConfigKit> CreateVoskDisplay(vosk::DisplayConfig *, vosk::GlobalConfiger *)
{
    return {};
}
