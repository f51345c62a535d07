#pragma once

#include <QString>

namespace wall {

// With all windows playing: alarms arrive and the operator changes pages, for so many minutes. Prints what the client
// and its child processes hold as it goes.
void endure(int minutes);

// How many lines of the logs below `folder` hold one of the secrets that the file lists; -1 when it lists none. Prints
// them.
int countLeaks(const QString &folder, const QString &secretsFile);

} // namespace wall
