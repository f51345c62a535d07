/*
 * Builds the JavaScript that links a page with the program. The start script turns global
 * functions, clipboard writes, readiness, first paint and messages into prompt() calls and reads
 * the answer from a JSON array. The delivery script goes the other way and dispatches an event on
 * the object that the start script has created. Values from C++ are embedded as JSON, so quotes in
 * them cannot end a string.
 */
#include "StartScript.h"

#include "Page.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace webview {

namespace {

// Only a function expression: startScript() appends the call, and the order of its arguments must
// match the parameters here. A call sends its values as strings, so f(1, true) passes
// ["1","true"]. An empty answer counts as [0] and gives 0.
constexpr auto script = R"js(
((prefix, readyCall, paintedCall, messageCall, copyCall, functions, hasMessages) => {
    const prompt = window.prompt.bind(window);
    const asText = value => value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value);
    const call = (name, values) => JSON.parse(prompt(prefix + name, JSON.stringify(values.map(asText))) || '[0]')[0];

    for (const name of functions)
        window[name] = (...values) => call(name, values);

    // The engine would let every site replace the clipboard after a click.
    const execute = Document.prototype.execCommand;
    Document.prototype.execCommand = function (name, ...rest) {
        const isAllowed = !/^(copy|cut)$/i.test(name) || call(copyCall, []);
        return isAllowed && execute.call(this, name, ...rest);
    };
    if (window !== top)
        return;
    if (navigator.clipboard)
        navigator.clipboard.writeText = async text => {
            if (!call(copyCall, [text]))
                throw new DOMException('Write permission denied.', 'NotAllowedError');
        };

    // Listeners on the window run after the page's own on the document.
    addEventListener('DOMContentLoaded', () => call(readyCall, []));
    // Scripts may leave a page blank until they have their data.
    new PerformanceObserver((paints, observer) => {
        if (paints.getEntriesByName('first-contentful-paint').length) {
            observer.disconnect();
            call(paintedCall, []);
        }
    }).observe({type: 'paint', buffered: true});
    if (hasMessages) {
        window.chrome = window.chrome || {};
        chrome.webview = new EventTarget();
        chrome.webview.postMessage = message => {
            if (typeof message === 'string')
                call(messageCall, [message]);
        };
    }
}))js";

// A single value is wrapped in an array, and the script takes it out with [0].
QString toJson(const QJsonArray &values)
{
    return QJsonDocument(values).toJson(QJsonDocument::Compact);
}

} // namespace

QString startScript(const View::Options &options)
{
    const QJsonArray arguments{callPrefix,         readyCall, paintedCall,
                               messageCall,        copyCall,  QJsonArray::fromStringList(options.functions),
                               options.hasMessages};
    // The spread hands the elements of the array to the parameters one by one.
    return script + ("(..." + toJson(arguments) + ");");
}

// The check runs in the page, since it may navigate before the script arrives. It uses only `location` and an operator,
// which a page cannot replace.
QString deliveryScript(const QString &message, const QStringList &origins)
{
    // With no origins the condition is just "false", so the script stays valid and delivers
    // nothing.
    QStringList checks{"false"};
    for (const QString &origin : origins)
        checks << "location.origin === " + toJson({origin}) + "[0]";
    return "if (" + checks.join(" || ") +
           ") chrome.webview.dispatchEvent(new MessageEvent('message', {data: " + toJson({message}) + "[0]}));";
}

} // namespace webview
