// The functions that ask for live video or for the clip of an event.

#include <Quenby/Quenby.h>

#include "PageCall.h"

#include <Gorrin/TimeText.h>

#include <QRegularExpression>

#include <cmath>

namespace {

// An event of this kind carries a single time, so the end of its clip is derived from this length.
constexpr qint64 aiClipMs = 20000;
constexpr int aiAlarmType = 65;

// Empty for a time outside the years 1970 to 9999.
QString timeText(double msSinceEpoch)
{
    // 31 December 9999, 00:00 UTC, which leaves a day of room for time zones ahead of UTC.
    constexpr double latest = 253402214400000;
    // Negated so that NaN, for which both comparisons are false, gives the empty text as well.
    // Converting NaN to qint64 would be undefined.
    if (!(msSinceEpoch >= 0 && msSinceEpoch < latest))
        return {};
    return Gorrin::timeText(qint64(msSinceEpoch));
}

QString firstCapture(const QString &text, const QString &pattern)
{
    // Without a match, captured(1) is an empty string, which the callers take as "not there".
    return QRegularExpression(pattern).match(text).captured(1);
}

QString digitsAfter(const QString &text, const QString &key)
{
    // The two dots step over the closing quote and the colon: "event_type": 65 gives 65. A number
    // within quotes does not match.
    return firstCapture(text, key + R"(..\s*(-?\d+))");
}

QString timeAfter(const QString &text, const QString &key)
{
    const QString digits = digitsAfter(text, key);
    // Without this test a missing key would turn into 0 and so into a time in 1970.
    return digits.isEmpty() ? QString() : timeText(digits.toDouble());
}

} // namespace

// The keys are searched in the text, because they may lie at any depth of the page's event record.
jsValue Quenby::QtBridge_EventListPlayVideoCallBack(JsExecStateInfo *call, void *bridge)
{
    const QString event = textArgument(call);
    // In the deviceId pattern the first dot stands for the opening quote and the three dots for
    // quote, colon and quote, so "deviceId":"42" gives 42. A missing event_type becomes 0.
    return emitLater(bridge, &Quenby::signalEventListPlay, timeAfter(event, "start_time"), timeAfter(event, "end_time"),
                     firstCapture(event, R"(.deviceId...([^"]*))"), QString(), QString(),
                     digitsAfter(event, "event_type").toInt());
}

jsValue Quenby::QtBridge_EventSinglePlayVideoCallBackAi(JsExecStateInfo *call, void *bridge)
{
    const QJsonObject event = objectArgument(call);
    const double time = event["time"].toVariant().toDouble(); // a number or a string
    // A time of 1700000000000 asks for the clip up to 1700000020000.
    return emitLater(bridge, &Quenby::signalEventListPlayAi, timeText(time), timeText(time + aiClipMs),
                     event["deviceId"].toString(), event["orgId"].toString(), aiAlarmType);
}

jsValue Quenby::QtBridge_AiAlertPlayVideoCallBack(JsExecStateInfo *call, void *bridge)
{
    const QJsonObject alert = objectArgument(call);
    // These times are whole seconds, unlike the milliseconds of the other events. A missing value
    // or one that is not a number reads as 0.
    const double start = std::trunc(alert["startTime"].toDouble());
    const double end = std::trunc(alert["endTime"].toDouble());
    // Without both times no clip can be named. The last argument, 1 here and 0 below, lets the
    // receiver tell the two cases apart.
    if (start == 0 || end == 0)
        return emitLater(bridge, &Quenby::signalAiAlertPlay, QString(), QString(), 0, 1);
    // QJsonValue::toInt gives 0 for a number outside the range of int, where a plain cast would be
    // undefined. It also gives 0 for a fraction, hence the truncation first: 65.7 becomes 65.
    const int type = QJsonValue(std::trunc(alert["eventType"].toDouble())).toInt();
    return emitLater(bridge, &Quenby::signalAiAlertPlay, timeText(start * 1000), timeText(end * 1000), type, 0);
}

jsValue Quenby::QtBridge_PlayVideo(JsExecStateInfo *call, void *bridge)
{
    // Removes every quote in the text, not just an outer pair, and leaves a text without quotes as
    // it is.
    return emitLater(bridge, &Quenby::signalWebPlayVideo, textArgument(call).remove('"'));
}

jsValue Quenby::QtBridge_PlayLiveVideo(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalWebPlayLiveVideo, textArgument(call).remove('"'));
}

jsValue Quenby::QtBridge_PlayCarVideo(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalWebPlayCarVideo, textArgument(call).remove('"'));
}

jsValue Quenby::QtBridge_PlayVideoFormMap(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalPlayVideoFormMap, memberArgument(call, "deviceId"));
}

jsValue Quenby::QtBridge_StopVideo(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalWebStopVideo);
}

jsValue Quenby::QtBridge_MoveVideoWnd(JsExecStateInfo *call, void *bridge)
{
    // Passed on as it came, quotes included, unlike the texts of the play functions above.
    return emitLater(bridge, &Quenby::signalWebMoveVideoWnd, textArgument(call));
}

jsValue Quenby::QtBridge_ShowVideoWnd(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalWebShowVideoWnd);
}

jsValue Quenby::QtBridge_HideVideoWnd(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalWebHideVideoWnd);
}
