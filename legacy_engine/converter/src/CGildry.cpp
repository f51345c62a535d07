/*
 * Holds the caller's side of the converter: it keeps options and callbacks under m_mutex, starts
 * and ends the worker thread, and turns reports of the muxer and the source into callbacks. Open
 * ends the previous conversion before it resets the shared state, and returns before the source is
 * open, so later failures arrive through the error callback. User callbacks run without m_mutex,
 * and Open and Close recognise calls made from inside one.
 */
#include "CGildry.h"

#include <Onnery/Trace.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

namespace {

// The only part of WJ2_CFG_COMMON_OPTIONS that is used: a text for the source.
constexpr size_t commonOptionsSize = 1292, commonTextOffset = 268;
constexpr unsigned commonTextOption = 0x500004E;

// Set while the current thread is in a callback of this converter.
thread_local const CGildry *callingBack = nullptr;

// The first value counts the pairs that follow and stays at the front of the copy: a count of 2
// copies 5 values. Zero or less gives an empty vector, which LoadSplitter does not pass on.
std::vector<int64_t> copyTimeline(const int64_t *timeline)
{
    const int64_t count = *timeline;
    return count > 0 ? std::vector(timeline, timeline + 1 + 2 * count) : std::vector<int64_t>();
}

} // namespace

CGildry::~CGildry()
{
    Close();
}

int CGildry::Open(char *address)
{
    if (!address)
        return WJ2_ERR_INVALID_PARAM;
    // Inside its own callback, Open could wait for the very thread it runs on.
    if (callingBack == this)
        return WJ2_ERR_ALREADY_OPEN;
    const std::lock_guard controlLock(m_controlMutex);
    finish();
    {
        const std::lock_guard lock(m_mutex);
        m_address = address;
        // A URL set before Open is dropped; one for this conversion has to be set after it.
        m_options.texts.erase(WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL);
    }
    m_bUserStop = m_isClosing = m_bSendDataEnd = m_hasWrittenFile = m_hasFailed = false;
    m_stopped.Reset();
    m_lastError = 0;
    m_lLastMuxMp4Duration = m_lCurMuxMp4Duration = m_lastProgress = 0;
    m_audio = m_video = {};

    if (!Create())
        return WJ2_ERR_ALREADY_OPEN;
    SetPriority(-2);
    Resume();
    return WJ2_ERR_NONE;
}

int CGildry::Close()
{
    // Set without a lock, so that the worker leaves its loop even when this is called from a
    // callback. In that case finish is skipped, and Run completes the file.
    m_bUserStop = true;
    m_stopped.Set();
    if (callingBack != this) {
        const std::lock_guard lock(m_controlMutex);
        finish();
    }
    return WJ2_ERR_NONE;
}

// The muxer goes first: it may be what the worker waits for.
void CGildry::finish()
{
    // Set before UninitMp4Mux: InitMp4Mux checks m_isClosing under the mutex that UninitMp4Mux
    // takes, so a muxer is either stored in time to be stopped here or not started at all.
    m_isClosing = m_bUserStop = true;
    m_stopped.Set();
    UninitMp4Mux();
    Stop();
    m_dwDuration = -1;
}

int CGildry::SetConfig(unsigned option, void *value)
{
    if (!value && option != WJ2_CFG_COMMON_CONTEXT && option != WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL)
        return WJ2_ERR_INVALID_PARAM;
    const auto *text = static_cast<const char *>(value);

    const std::lock_guard lock(m_mutex);
    switch (option) {
    case WJ2_CFG_COMMON_OPTIONS:
        // The text may fill its 1292 - 268 = 1024 bytes without a terminating zero, so strnlen
        // bounds the read.
        text += commonTextOffset;
        m_options.texts[commonTextOption].assign(text, strnlen(text, commonOptionsSize - commonTextOffset));
        break;
    case WJ2_CFG_COMMON_CONTEXT:
        m_options.context = value;
        break;
    case WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE:
        m_options.timeline = copyTimeline(static_cast<const int64_t *>(value));
        break;
    case WJ2_CFG_MP4MUXER_START_TIME:
        m_options.startTime = *static_cast<const int64_t *>(value);
        break;
    case WJ2_CFG_SPLITTER_HTTPS_CERT_FILE:
    case WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL:
    case WJ2_CFG_HTTPHEADERS:
    case WJ2_CFG_MP4MUXER_BASE_FILENAME:
    case WJ2_CFG_DISPLAY_FONT_PATH:
        m_options.texts[option] = text ? text : "";
        break;
    case WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL:
        WJ2TraceSetLevel(*static_cast<const int *>(value));
        [[fallthrough]];
    case WJ2_CFG_SPLITER_CONN_TIMEOUT:
    case WJ2_CFG_SPLITER_RECV_TIMEOUT:
    case WJ2_CFG_SPLITTER_RECONNECT_COUNT:
    case WJ2_CFG_CODEC_ENABLE_WATER_MARKER:
        m_options.numbers[option] = *static_cast<const int *>(value);
        break;
    default:
        return WJ2_ERR_NONE;
    }

    // The muxer's options are read again for each new file, while time-outs and the reconnect
    // count wait for the next Open.
    const bool concernsOpenSource =
        option == WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE || option == WJ2_CFG_SPLITTER_HTTPS_CERT_FILE ||
        option == WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL || option == WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL;
    return m_pSpliter && concernsOpenSource ? m_pSpliter->SetConfig(option, value) : WJ2_ERR_NONE;
}

int CGildry::GetConfig(unsigned option, void *result)
{
    if (option != WJ2_CFG_SPLITTER_DURATION)
        return WJ2_ERR_NOT_AVAILABLE;
    if (!result)
        return WJ2_ERR_INVALID_PARAM;
    const int64_t duration = m_dwDuration;
    if (duration < 0)
        return WJ2_ERR_NOT_AVAILABLE;
    *static_cast<unsigned *>(result) = unsigned(duration);
    return WJ2_ERR_NONE;
}

int CGildry::SetMp4FileLength(float seconds)
{
    constexpr float longest = 4e6f; // fits into 32 bits as milliseconds
    const std::lock_guard lock(m_mutex);
    m_options.hasLengthLimit |= seconds > 0.000001f;
    // Fractions of a second are cut off before the multiplication: 2.9 becomes 2000 ms. The cap
    // gives 4,000,000,000 ms, below the 4,294,967,295 that 32 bits hold.
    m_options.fileLength = seconds > 0 ? uint32_t(std::min(seconds, longest)) * 1000 : 0;
    return WJ2_ERR_NONE;
}

int CGildry::SetMp4Path(char *folder)
{
    if (!folder)
        return WJ2_ERR_INVALID_PARAM;
    const std::lock_guard lock(m_mutex);
    m_options.folder = folder;
    // InitMp4Mux puts its own slash before a file name: "/rec/" is kept as "/rec", while "/" alone
    // stays.
    if (m_options.folder.size() > 1 && m_options.folder.back() == '/')
        m_options.folder.pop_back();
    return WJ2_ERR_NONE;
}

template <typename Function>
int CGildry::store(Callback<Function> &callback, Function function, unsigned long user)
{
    const std::lock_guard lock(m_mutex);
    callback = {function, user};
    return WJ2_ERR_NONE;
}

int CGildry::RegisterProgressCallback(ProgressCallback callback, unsigned long user)
{
    return store(m_onProgress, callback, user);
}

int CGildry::RegisterFilePathCallback(FilePathCallback callback, unsigned long user)
{
    return store(m_onFilePath, callback, user);
}

int CGildry::RegisterErrorCallback(CodeCallback callback, unsigned long user)
{
    return store(m_onError, callback, user);
}

int CGildry::RegisterInfoCallback(CodeCallback callback, unsigned long user)
{
    return store(m_onInfo, callback, user);
}

// Copies the registration under the lock and calls it without, so the callback may set options or
// register another one without a deadlock. callingBack marks the thread meanwhile; the outer value
// is restored in case one converter's callback led into another's.
template <typename Function, typename... Arguments>
void CGildry::callBack(const Callback<Function> &registered, Arguments... arguments)
{
    std::unique_lock lock(m_mutex);
    const Callback<Function> callback = registered;
    lock.unlock();
    if (!callback.function)
        return;
    const CGildry *const outer = std::exchange(callingBack, this);
    callback.function(arguments..., callback.user);
    callingBack = outer;
}

// A code is not reported twice in a row.
void CGildry::reportError(int code)
{
    // convert retries a failing step every 100 ms, so a code can return many times. Codes 5, 5, 7,
    // 5 are reported as 5, 7, 5. Open resets the last code to 0, so a new conversion reports it
    // again.
    if (m_lastError.exchange(code) == code)
        return;
    WJ2TraceI("[Gildry] error %d\r\n", code);
    callBack(m_onError, code);
}

int CGildry::SpliterCallback(const WJ2SplitterEvent *event, void *engine)
{
    if (!event || !engine)
        return WJ2_ERR_INVALID_PARAM;
    auto *const self = static_cast<CGildry *>(engine);
    if (event->kind == WJ2_EVENT_SPLITTER && event->value == WJ2_SPLITTER_NEAR_END)
        self->callBack(self->m_onInfo, int(event->value));
    return WJ2_ERR_NONE;
}

// The muxer skips what it refuses and goes on. Only a file that cannot be written matters at once.
void CGildry::onError(int code, const char *)
{
    if (code != vosk::MUXER_ERROR_WRITE)
        return;
    m_hasFailed = true;
    reportError(code);
}

void CGildry::onCompleted(int code, const char *file)
{
    std::string path = file;
    m_hasWrittenFile = m_hasWrittenFile || !path.empty();
    // A last file without a key frame is no failure, nor is a conversion that was closed early.
    if (code != 0 && (code != vosk::MUXER_ERROR_INIT || (!m_hasWrittenFile && !m_bUserStop))) {
        m_hasFailed = true;
        reportError(code);
    }
    WJ2Trace("[Gildry] file %s, code %d\r\n", file, code);
    // An incomplete file cannot be played, and takes room on a full disk.
    if (code == vosk::MUXER_ERROR_WRITE && !path.empty()) {
        std::remove(path.c_str());
        path.clear();
    }
    // The last argument is 1 only when the source came to its end without a stop by the user or a
    // failure; files split off earlier get 0.
    callBack(m_onProgress, int(m_lCurMuxMp4Duration), int(m_bSendDataEnd && !m_bUserStop && !m_hasFailed));
    callBack(m_onFilePath, path.data());
}

void CGildry::onProgressUpdate(uint64_t milliseconds)
{
    constexpr uint32_t reportInterval = 500;
    // The muxer counts from 0 in each file, so the file's start is added: 1500 ms into a file
    // begun at 300000 gives 301500.
    const uint32_t total = uint32_t(milliseconds) + m_lLastMuxMp4Duration;
    m_lCurMuxMp4Duration = total;
    if (total > m_lastProgress + reportInterval) {
        m_lastProgress = total;
        callBack(m_onProgress, int(total), 0);
    }
}
