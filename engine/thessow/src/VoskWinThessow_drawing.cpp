/*
 * Shows decoded frames in the window named by the display parameters and writes the frame shown
 * last to a JPEG file. DrawFrame gathers the overlay, attaches the window again if its handle has
 * changed, and keeps a reference to the frame, which Snapshot later saves. Both take the draw
 * mutex for the window and the kept frame.
 */
#include "Snapshot.h"
#include "ViewLayout.h"
#include "VoskWinThessow.h"

#include <Ardley/VoskLog.h>

namespace vosk {

// Requires the draw mutex.
bool CVoskWinThessow::attachWindow()
{
    const WindowHandle handle = m_displayParam.load().hWnd;
    if (!m_window || handle != m_windowHandle) {
        m_window = handle ? display::VideoWindow::attach(reinterpret_cast<uintptr_t>(handle)) : nullptr;
        m_windowHandle = handle;
        m_config->KeepPicture(nullptr);
    }
    return m_window != nullptr;
}

void CVoskWinThessow::DrawFrame(const AVFrame &frame)
{
    WJConfigerBaseData &options = m_config->GetConfigBaseData();
    AiOverlay overlay{m_aiData.FindAiData(m_lastFrameTime), options.dwFaceParamLen, {}};
    if (!overlay.items.empty()) {
        const std::lock_guard lock(m_config->getMutex());
        overlay.fontFamily = options.strFaceParam;
    }

    const std::lock_guard lock(m_drawMutex);
    if (!m_isDisplayShown || m_isChangePending || !frame.data[0] || !attachWindow())
        return;
    m_shownFrame.reset(av_frame_clone(&frame));
    // The overlay moves into the function, while the view state is captured by reference and read
    // when the layout is made.
    const auto layOut = [&view = options.viewState, overlay = std::move(overlay)](display::Size video,
                                                                                  display::Size window) {
        return layOutView(view, video, window, overlay);
    };
    if (!m_window->show(frame, layOut))
        VOSK_TRACE("CVoskWinThessow(%p)::DrawFrame failed, bUseHWCodec:0\r\n", static_cast<void *>(this));
}

int CVoskWinThessow::Snapshot(_tagVoskSnapshotInfo **request)
{
    if (!request || !*request || !(*request)->pFilePath || !m_config)
        return VERR_INVALID_PARAM;
    const WJConfigerBaseData &options = m_config->GetConfigBaseData();
    WaterMark waterMark;
    const SharedString font = m_config->GetFontPath();
    if (const int64_t start = m_config->GetStartTime4WaterMarker(); options.bSnapshotWithPosition && start && font)
        waterMark = {start + options.dwSnapshotPosition, *font};

    media::Owned<AVFrame> frame;
    display::Size size;
    {
        // Only the clone is made under the mutex, so that encoding the JPEG does not hold up
        // drawing.
        const std::lock_guard lock(m_drawMutex);
        frame.reset(m_shownFrame ? av_frame_clone(m_shownFrame.get()) : nullptr);
        size = m_window ? m_window->size() : display::Size();
    }
    // A watermark forces the size of the video, as does a window without a size. Pixels that are
    // not square change the width: 704x576 at 12:11 is saved as 768x576.
    if (frame && ((*request)->bOriginalSize || waterMark.applies() || size.isEmpty()))
        size = {media::shownWidthOf(*frame), frame->height};
    const int result = frame && SaveFrameToJpeg(*frame, (*request)->pFilePath, size, waterMark) ? VERR_NONE : -1;
    VOSK_TRACE("CVoskWinThessow::Snapshot result:%d\n", result);
    return result;
}

} // namespace vosk
