#pragma once

#include <QSaveFile>

// Puts the written file in its place. commit() alone would not notice that the disk is full.
inline bool commitWhole(QSaveFile &file)
{
    return file.flush() && file.commit();
}
