// The functions of <PlatformWebView/EngineBinding.h>. A web window is a webview::View.

#include <PlatformWebView/EngineBinding.h>
#include <PlatformWebView/View.h>
#include <WebWindows/Export.h>

#include <QEventLoop>
#include <QMap>
#include <QTimer>

#include <array>
#include <memory>

// Declares every function of the list with C linkage. A definition below whose parameters differ
// from the list then fails to compile, and dlsym finds the plain names.
#define DECLARE_EXPORT(Result, name, ...) extern "C" WEBWINDOWS_API Result name(__VA_ARGS__);
WEB_ENGINE_FUNCTIONS(DECLARE_EXPORT)

using webview::View;

// What a native function sees of a call. callFunction() holds it only for the duration of the
// call, so the pointer must not be kept.
struct JsExecStateInfo
{
    View *view = nullptr;
    QStringList arguments;
};

namespace {

constexpr std::chrono::seconds scriptTimeout(5);

struct Binding
{
    wkeJsNativeFunction function;
    void *param;
};
// Shared by all windows. The function behind a name is looked up at each call.
QMap<QString, Binding> bindings;

// An even jsValue is twice an integer. An odd one refers to one of the most recent strings.
std::array<QByteArray, 16> recentStrings;
size_t nextString = 0;

// Stores the text in the next slot of the ring and encodes the slot's index: slot 3 gives 3 * 2 +
// 1 = 7, and 7 / 2 is 3 again. The sixteenth string after it takes the same slot, and the old
// value then refers to the new text.
jsValue stringValue(const QByteArray &text)
{
    nextString = (nextString + 1) % recentStrings.size();
    recentStrings[nextString] = text;
    return jsValue(nextString) * 2 + 1;
}

bool isString(jsValue value)
{
    return value % 2 != 0;
}

// The pointer is good until its slot is used again, so callers should copy the text soon.
const char *temporary(const QString &text)
{
    return jsToString(nullptr, stringValue(text.toUtf8()));
}

View *viewOf(wkeWebView view)
{
    return static_cast<View *>(view);
}

QJsonValue callFunction(const QString &name, JsExecStateInfo call)
{
    const Binding binding = bindings.value(name);
    const jsValue result = binding.function(&call, binding.param);
    // An even result is halved, so 14 reaches the page as the number 7.
    return isString(result) ? QJsonValue(jsToString(&call, result)) : QJsonValue(int(result / 2));
}

} // namespace

// The browser engine starts with the first page that is shown.
void wkeInitializeEx(const void *) {}

wkeWebView wkeCreateWebWindow(int type, QWidget *parent, int x, int y, int width, int height)
{
    auto *view = new View(parent);
    // Qt::Tool makes the view a window of its own even though it has a parent.
    if (type == WKE_WINDOW_TYPE_TRANSPARENT)
        view->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    view->setGeometry(x, y, width, height);
    // A child that is hidden explicitly does not appear together with its parent, only through
    // wkeShowWindow().
    view->hide();
    view->options.functionHandler = [view](const QString &name, const QStringList &arguments) {
        return callFunction(name, {view, arguments});
    };
    return view;
}

void wkeDestroyWebWindow(wkeWebView view)
{
    delete viewOf(view);
}

void wkeShowWindow(wkeWebView view, bool show)
{
    viewOf(view)->setVisible(show);
}

QWidget *wkeGetWindowHandle(wkeWebView view)
{
    return viewOf(view);
}

void wkeLoadURL(wkeWebView view, const char *url)
{
    // Names that are bound later become global functions only with the next load.
    viewOf(view)->options.functions = bindings.keys();
    viewOf(view)->load(url);
}

const char *wkeGetURL(wkeWebView view)
{
    return temporary(viewOf(view)->url());
}

void wkeResizeWindow(wkeWebView view, int width, int height)
{
    viewOf(view)->resize(width, height);
}

void wkeMoveWindow(wkeWebView view, int x, int y, int width, int height)
{
    viewOf(view)->setGeometry(x, y, width, height);
}

void wkeResize(wkeWebView view, int width, int height)
{
    wkeResizeWindow(view, width, height);
}

// Local storage ends with the session, so it stays in memory.
void wkeSetLocalStorageFullPath(wkeWebView, const wchar_t *) {}

// The same-origin policy always stays on: it keeps foreign frames away from the client's tokens.
void wkeSetCspCheckEnable(wkeWebView, bool) {}

const char *wkeGetUserAgent(wkeWebView view)
{
    return temporary(viewOf(view)->options.userAgent);
}

void wkeSetUserAgent(wkeWebView view, const char *userAgent)
{
    viewOf(view)->options.userAgent = userAgent;
}

// The developer tools are built in, so their path is not needed.
void wkeSetDebugConfig(wkeWebView view, const char *name, const char *)
{
    if (qstrcmp(name, "showDevTools") == 0)
        viewOf(view)->options.opensDevTools = true;
}

void wkeOnDocumentReady(wkeWebView view, wkeDocumentReadyCallback callback, void *param)
{
    // No context object is given, so the callback stays connected as long as the view exists, and
    // a second registration adds to the first.
    QObject::connect(viewOf(view), &View::documentReady, [=] { callback(view, param); });
}

// Waits in a nested event loop for the page's process.
jsValue wkeRunJS(wkeWebView view, const char *script)
{
    struct Run
    {
        QEventLoop loop;
        QVariant result;
    };
    // Shared with the callback, since an answer may come after the timeout, when this function has
    // already returned.
    const auto run = std::make_shared<Run>();
    viewOf(view)->runScript(script, [run](const QVariant &result) {
        run->result = result;
        // Queued, because runScript() answers at once when there is no page. A direct quit()
        // before exec() would have no effect, and the loop would run until the timeout.
        QMetaObject::invokeMethod(&run->loop, "quit", Qt::QueuedConnection);
    });
    // After a timeout the result is still invalid, and the caller gets the number 0.
    QTimer::singleShot(scriptTimeout, &run->loop, &QEventLoop::quit);
    // Clicks and keys are held back meanwhile, but timers and other events still run, so other
    // code can be entered from here.
    run->loop.exec(QEventLoop::ExcludeUserInputEvents);
    // Whatever is not a string becomes an integer: true gives 1, a list or an object 0.
    return run->result.type() == QVariant::String ? stringValue(run->result.toString().toUtf8())
                                                  : jsInt(run->result.toInt());
}

// Values do not belong to a page, so one empty state serves all.
JsExecStateInfo *wkeGlobalExec(wkeWebView)
{
    // Its view stays null and its argument list empty.
    static JsExecStateInfo outsideCalls;
    return &outsideCalls;
}

// A window's handle also serves as that of its main frame, which is why wkeRunJsByFrame() needs
// only the frame.
wkeWebFrameHandle wkeWebFrameGetMainFrame(wkeWebView view)
{
    return view;
}

void wkeRunJsByFrame(wkeWebView, wkeWebFrameHandle frame, const char *script, bool inClosure)
{
    // The line break keeps a line comment at the end of the script from swallowing the closing
    // brace.
    viewOf(frame)->runScript(inClosure ? QString("(function() {%1\n})();").arg(script) : script);
}

void wkeJsBindFunction(const char *name, wkeJsNativeFunction function, void *param, unsigned)
{
    // Binding a name again replaces its function at once, also for pages that are already loaded.
    bindings[name] = {function, param};
}

int jsArgCount(JsExecStateInfo *call)
{
    return call->arguments.size();
}

jsValue jsArg(JsExecStateInfo *call, int index)
{
    // Every argument is a string by now. A missing one reads "undefined", as it would in a script.
    return stringValue(call->arguments.value(index, "undefined").toUtf8());
}

const char *jsToString(JsExecStateInfo *, jsValue value)
{
    // A number is stored as text first: 14 becomes "7", and the value then refers to that slot.
    if (!isString(value))
        value = stringValue(QByteArray::number(qint64(value / 2)));
    return recentStrings[size_t(value / 2) % recentStrings.size()].constData();
}

const wchar_t *jsToTempStringW(JsExecStateInfo *call, jsValue value)
{
    // A single buffer for all calls, so the next call invalidates the pointer that this one
    // returns.
    static std::wstring text;
    text = QString(jsToString(call, value)).toStdWString();
    return text.c_str();
}

jsValue jsString(JsExecStateInfo *, const char *text)
{
    return stringValue(text);
}

jsValue jsInt(int number)
{
    return jsValue(number) * 2;
}

wkeWebView jsGetWebView(JsExecStateInfo *call)
{
    return call->view;
}
