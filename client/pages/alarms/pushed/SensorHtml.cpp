#include "pages/alarms/pushed/SensorHtml.h"

#include "records/JsonValues.h"

namespace {

constexpr auto contactsStart = "<table align='left' valign='top' cellspacing='0' cellpadding='2' color='#616366'  "
                               "style='font: 12px Microsoft YaHei'>";
constexpr auto contactRow = "<tr><td align='left'>%1</td><td align='left'>%2</td><td align='left'>%3</td></tr>";

constexpr auto historyStart = "<table align='center' width='100%' cellspacing='8' style='background-color:#f5f8fa'>"
                              "<tr><th width='50%'  color='#36414c'  style='font: bold 15px Microsoft YaHei'>%1</th>"
                              "<th width='50%'  color='#36414c'  style='font: bold 15px Microsoft YaHei'>%2</th></tr>";
constexpr auto newestAlarmRow = "<tr><td align='center' color='#616366' style='font:12px Microsoft YaHei'>"
                                "<img src=':/Orvane/Assets/Image/Common/icon_new@2x.png'>&nbsp;&nbsp;%1</td >"
                                "<td align='center'  style='font: 12px Microsoft YaHei'>%2</td ></tr>";
constexpr auto olderAlarmRow = "<tr><td align='center' color='#616366' style='font: 12px Microsoft YaHei'>"
                               "&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;%1</td >"
                               "<td align='center'  style='font: 12px Microsoft YaHei'>%2</td ></tr>";

QString escaped(const QJsonValue &object, const char *key)
{
    return GetJsonString(object.toObject(), key).toHtmlEscaped();
}

QString openStateParagraph(int status, const QString &fault)
{
    const QString paragraph = "<p  style='font:12px Microsoft YaHei;color:%1'>%2";
    switch (status) {
    case 0:
        return paragraph.arg("red", fault);
    case 1:
        return paragraph.arg("green", QCoreApplication::translate("FireAlarmInfos", "正常"));
    default:
        return paragraph.arg("gray", QCoreApplication::translate("FireAlarmInfos", "未知"));
    }
}

} // namespace

QString SensorHtml::protection(int status)
{
    return openStateParagraph(status, tr("被拆")) + "</p >";
}

QString SensorHtml::voltage(int status)
{
    return openStateParagraph(status, tr("欠压")) + "</p>";
}

QString SensorHtml::contacts(const QJsonArray &people)
{
    QString html = contactsStart;
    for (const QJsonValue &person : people)
        html += QString(contactRow).arg(escaped(person, "name"), escaped(person, "role"), escaped(person, "phone"));
    return html + "</table>";
}

QString SensorHtml::history(const QJsonArray &alarms)
{
    QString html = QString(historyStart).arg(tr("告警信息"), tr("告警内容"));
    const char *row = newestAlarmRow;
    for (const QJsonValue &alarm : alarms) {
        html += QString(row).arg(escaped(alarm, "alarmTime"), escaped(alarm, "alarmContent"));
        row = olderAlarmRow;
    }
    return html + "</table>";
}

QString SensorHtml::missingHistory()
{
    return "<p align='center' style='font: 12px Microsoft YaHei'>" + tr("The sensor's details could not be loaded") +
           "</p>";
}
