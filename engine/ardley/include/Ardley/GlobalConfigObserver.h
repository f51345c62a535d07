#pragma once

#include <Ardley/Export.h>

namespace vosk {

// Hears of changed options of a GlobalConfiger, on the thread that changed them. The value is valid during the call.
class ARDLEY_API GlobalConfigObserver
{
public:
    virtual void GlobalConfigObserverUpdate(unsigned, void *) {}
    virtual ~GlobalConfigObserver() = default;
};

} // namespace vosk
