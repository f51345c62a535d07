#pragma once

#include "random/Random.h"

#include <QMap>
#include <QPoint>
#include <QString>

#include <optional>

class QWidget;

namespace tour {

struct Target
{
    QPoint place; // on the screen
    QString name;
};

// Chooses places on the client's windows. GUI thread only.
class Targets
{
public:
    enum Kind { AnyWidget, RowsOfLists };

    // On a widget that can be seen and takes input, rather one that was seldom chosen before. Nothing when there is
    // none.
    std::optional<Target> widget(Random random, Kind kind = AnyWidget);

    // Anywhere on a visible window.
    static std::optional<Target> blind(Random random);

    // False over the desktop and over what ends the client.
    static bool isAllowed(QPoint place);

private:
    QMap<QString, int> m_uses;
};

} // namespace tour
