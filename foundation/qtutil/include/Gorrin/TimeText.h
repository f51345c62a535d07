#pragma once

#include <QDateTime>

namespace Gorrin {

// How services, the local database and the operator read a local time.
constexpr char timeFormat[] = "yyyy-MM-dd HH:mm:ss";

inline QString timeText(qint64 msSinceEpoch)
{
    return QDateTime::fromMSecsSinceEpoch(msSinceEpoch).toString(timeFormat);
}

} // namespace Gorrin
