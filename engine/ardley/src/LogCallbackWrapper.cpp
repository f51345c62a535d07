#include <Ardley/LogCallbackWrapper.h>

namespace vosk {

CLogCallbackWrapper::CLogCallbackWrapper(IExternalLogCallback *callback) : m_callback(callback) {}

CLogCallbackWrapper::~CLogCallbackWrapper() = default;

unsigned CLogCallbackWrapper::LogCallback(_FullLinkLogData &data)
{
    std::lock_guard lock(m_mutex);
    if (m_callback)
        m_callback->onLog(data);
    return 0;
}

} // namespace vosk
