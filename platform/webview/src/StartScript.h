#pragma once

#include <PlatformWebView/View.h>

namespace webview {

// The calls that the start script makes by itself. No global function can have these names.
inline constexpr char readyCall[] = "-ready";
inline constexpr char paintedCall[] = "-painted";
inline constexpr char messageCall[] = "-message";
inline constexpr char copyCall[] = "-copy"; // with a text to copy, or without for the page's own selection

// Gives a document its global functions and its message object.
QString startScript(const View::Options &options);

// Hands a message to the listeners of that object, if the document has one of these origins.
QString deliveryScript(const QString &message, const QStringList &origins);

} // namespace webview
