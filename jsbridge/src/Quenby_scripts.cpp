// Scripts that call a global function of a page.

#include <Quenby/Quenby.h>

#include <QJsonArray>
#include <QJsonDocument>

namespace {

// JSON allows these two inside a string; older JavaScript engines take them for line breaks.
std::string withEscapedSeparators(QString script)
{
    return script.replace(QChar::LineSeparator, "\\u2028").replace(QChar::ParagraphSeparator, "\\u2029").toStdString();
}

} // namespace

qint64 Quenby::QtBridge_Call_FinishEditSubscribe(std::string, std::string &script)
{
    script = "window.QtBridge_Call_FinishEditSubscribe()";
    return 0;
}

qint64 Quenby::QtBridge_Call_SendAlertMessage(std::string message, std::string &script)
{
    QString literal = QString::fromStdString(message);
    literal.replace('\\', "\\\\").replace('\'', "\\'").replace('\n', "\\n").replace('\r', "\\r");
    script = withEscapedSeparators("window.QtBridge_Call_SendAlertMessage('" + literal + "')");
    return 0;
}

qint64 Quenby::QtBridge_hideVideo(std::string, std::string &script)
{
    script = "window.QtBridge_Call_hideVideo()";
    return 0;
}

qint64 Quenby::QtBridge_setDeviceList(std::string json, std::string &script)
{
    // Qt parses only objects and arrays as a document; in brackets every JSON value is one.
    const bool isJson = QJsonDocument::fromJson(QByteArray::fromStdString('[' + json + ']')).array().size() == 1;
    script =
        isJson ? withEscapedSeparators("window.QtBridge_Call_setDeviceList(" + QString::fromStdString(json) + ')') : "";
    return 0;
}
