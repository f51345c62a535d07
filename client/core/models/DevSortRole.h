#pragma once

enum DEV_SORT_ROLE_E : int {
    // The order of the cameras below a branch.
    DEV_SORT_DEFAULT = 0,
    DEV_SORT_ONLINE = 1,
    DEV_SORT_LABEL = 2,

    // Moves of one row in an editor's list of selected cameras.
    DEV_SORT_UP = 3,
    DEV_SORT_DOWN = 4,
    DEV_SORT_TOP = 5,
    DEV_SORT_BOTTOM = 6
};
