#pragma once

#include <QObject>

#include <atomic>

// What the client knows of a branch. Any thread may read and write it.
class StoreInfo : public QObject
{
    Q_OBJECT

public:
    std::atomic<bool> cloudMass{false}; // the branch may use the mass messages
};
