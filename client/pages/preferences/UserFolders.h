#pragma once

#include <QString>

// Where the current user's recordings and snapshots go. The choice is kept for each user in the local database, and
// copied to the local settings, which the recording code reads. GUI thread only.
struct UserFolders
{
    // The user's choice, or else this machine's folders.
    static UserFolders load();

    // Stores them as the user's choice, and applies them.
    void save() const;

    void apply() const;

    QString capture;
    QString record;
};
