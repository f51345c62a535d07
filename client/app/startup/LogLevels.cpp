/*
 * Reads log levels from a JSON file into a struct that already holds the defaults, so a missing or
 * malformed file yields just those.
 */
#include "app/startup/LogLevels.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>

LogLevels LogLevels::read(const QString &fileName)
{
    LogLevels levels;
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        return levels;

    const QJsonObject json = QJsonDocument::fromJson(file.readAll()).object();
    for (const auto &[name, level] : {std::pair{"PlayerLevel", &levels.PlayerLevel},
                                      {"TcpBufferLevel", &levels.TcpBufferLevel},
                                      {"DorvikClientLevel", &levels.DorvikClientLevel}}) {
        const QJsonValue value = json[name];
        // toInt() turns 2.5 into 0, so the two differ and the loop ends.
        if (!value.isDouble() || value.toDouble() != value.toInt())
            break;
        *level = value.toInt();
    }
    return levels;
}
