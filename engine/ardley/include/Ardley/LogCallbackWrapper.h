/*
 * Passes text log records to a callback object that the client implements, through a wrapper that
 * pairs its pointer with a mutex.
 */
#pragma once

#include <Ardley/Export.h>

#include <mutex>
#include <string>

namespace vosk {

struct _FullLinkLogData
{
    std::string text;
};

struct MdcFilterResult
{
    std::string text;
};

class IExternalLogCallback
{
public:
    virtual void onLog(_FullLinkLogData &data) = 0;

protected:
    // Being protected, this keeps the engine from deleting the client's object through the
    // interface.
    ~IExternalLogCallback() = default;
};

// Serialises the calls of the client's log callback.
class ARDLEY_API CLogCallbackWrapper
{
public:
    explicit CLogCallbackWrapper(IExternalLogCallback *callback);
    ~CLogCallbackWrapper();

    unsigned LogCallback(_FullLinkLogData &data);

private:
    IExternalLogCallback *const m_callback;
    std::mutex m_mutex;
};

} // namespace vosk
