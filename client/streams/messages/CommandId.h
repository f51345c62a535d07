#pragma once

#include <QRandomGenerator>

// The id under which a relayed message is sent. The reply carries it back; ids may repeat.
inline unsigned newCommandId()
{
    return QRandomGenerator::global()->bounded(9999999u);
}
