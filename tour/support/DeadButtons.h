#pragma once

#include <QStringList>

namespace tour {

// The visible, enabled buttons whose click nothing receives. GUI thread only.
QStringList deadButtons();

} // namespace tour
