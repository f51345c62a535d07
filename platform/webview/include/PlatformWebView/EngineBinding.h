#pragma once

#include <PlatformWebView/Export.h>

#include <cstdint>
#include <type_traits>

class QWidget;

// The interface of the engine whose pages call global functions of the client. It is a library that is loaded at run
// time: "webPages.engineLibrary" in the deployment settings. GUI thread only; 8-bit strings are UTF-8. A string that a
// function returns is valid only for the moment: copy it. Calls from pages that <PlatformWebView/Policy.h> does not
// allow never reach a global function.

struct JsExecStateInfo; // one call from a page
using wkeWebView = void *;
using wkeWebFrameHandle = void *;
using jsValue = std::int64_t; // 0 is the number 0

// Runs while the page waits, and all other pages with it: it must return at once.
using wkeJsNativeFunction = jsValue (*)(JsExecStateInfo *call, void *param);
using wkeDocumentReadyCallback = void (*)(wkeWebView view, void *param);

enum wkeWindowType {
    WKE_WINDOW_TYPE_TRANSPARENT = 1, // a window of its own, placed in screen coordinates
    WKE_WINDOW_TYPE_CONTROL = 2      // a child of its parent
};

// clang-format off
#define WEB_ENGINE_FUNCTIONS(F) \
    F(void, wkeInitializeEx, const void *settings) \
    F(wkeWebView, wkeCreateWebWindow, int type, QWidget *parent, int x, int y, int width, int height) \
    F(void, wkeDestroyWebWindow, wkeWebView view) \
    F(void, wkeShowWindow, wkeWebView view, bool show) \
    F(QWidget *, wkeGetWindowHandle, wkeWebView view) \
    F(void, wkeLoadURL, wkeWebView view, const char *url) \
    F(const char *, wkeGetURL, wkeWebView view) \
    F(void, wkeResizeWindow, wkeWebView view, int width, int height) \
    F(void, wkeMoveWindow, wkeWebView view, int x, int y, int width, int height) \
    F(void, wkeResize, wkeWebView view, int width, int height) \
    F(void, wkeSetLocalStorageFullPath, wkeWebView view, const wchar_t *folder) \
    F(void, wkeSetCspCheckEnable, wkeWebView view, bool enable) \
    F(const char *, wkeGetUserAgent, wkeWebView view) \
    F(void, wkeSetUserAgent, wkeWebView view, const char *userAgent) \
    F(void, wkeSetDebugConfig, wkeWebView view, const char *name, const char *value) \
    F(void, wkeOnDocumentReady, wkeWebView view, wkeDocumentReadyCallback callback, void *param) \
    F(jsValue, wkeRunJS, wkeWebView view, const char *script) \
    F(JsExecStateInfo *, wkeGlobalExec, wkeWebView view) \
    F(wkeWebFrameHandle, wkeWebFrameGetMainFrame, wkeWebView view) \
    F(void, wkeRunJsByFrame, wkeWebView view, wkeWebFrameHandle frame, const char *script, bool inClosure) \
    F(void, wkeJsBindFunction, const char *name, wkeJsNativeFunction function, void *param, unsigned argumentCount) \
    F(int, jsArgCount, JsExecStateInfo *call) \
    F(jsValue, jsArg, JsExecStateInfo *call, int index) \
    F(const char *, jsToString, JsExecStateInfo *call, jsValue value) \
    F(const wchar_t *, jsToTempStringW, JsExecStateInfo *call, jsValue value) \
    F(jsValue, jsString, JsExecStateInfo *call, const char *text) \
    F(jsValue, jsInt, int number) \
    F(wkeWebView, jsGetWebView, JsExecStateInfo *call)
// clang-format on

// A function of the engine. Until it is resolved it does nothing and returns zero or an empty string.
template <class Signature>
class EngineFunction;

template <class Result, class... Arguments>
class EngineFunction<Result(Arguments...)>
{
public:
    Result operator()(Arguments... arguments) const
    {
        if (m_function)
            return m_function(arguments...);
        if constexpr (std::is_same_v<Result, const char *>)
            return "";
        else if constexpr (std::is_same_v<Result, const wchar_t *>)
            return L"";
        else
            return Result();
    }

private:
    friend struct EngineBinding;
    Result (*m_function)(Arguments...) = nullptr;
};

// The engine's functions, by name.
struct PLATFORMWEBVIEW_API EngineBinding
{
    // Returns 1 when the library and all its functions were found; else 0, and no function is resolved.
    int initialize(const void *settings = nullptr);

#define DECLARE_MEMBER(Result, name, ...) EngineFunction<Result(__VA_ARGS__)> name;
    WEB_ENGINE_FUNCTIONS(DECLARE_MEMBER)
#undef DECLARE_MEMBER
};
