#pragma once

#include "records/SharedText.h"

#include <atomic>

// Who is signed in, and at which organisation. Any thread may use it.
struct SignedInUser
{
    // For the start of a request: also logs that it comes too late.
    bool mayRequest(const char *request) const;

    // Forgets everything except the id, under which the last user's windows still store their state.
    void clear();

    std::atomic<bool> isSignedIn{false};
    std::atomic<qint64> signInTime{0}; // as sent with the last sign-in, in milliseconds since 1970

    SharedText id; // the name or phone number of the sign-in; keys the user's preferences
    SharedText name;

    // The account under which the user plays cameras of our own family.
    SharedText virtualName;
    SharedText virtualToken;
    SharedText virtualProductKey;

    // The organisation is also the root branch of its tree.
    SharedText organisationId;
    SharedText organisationName;
    SharedText rootBranchTag;
    SharedText rootBranchLocation;
    std::atomic<bool> hasOfflineAlarms{false};
};
