#pragma once

// Whether the signed-in user may watch video. Any thread may ask.

enum class ViewRight { None, Trial, Full };

// What a user without the right is asked to do about it.
enum class ViewNotice { None, Organisation, OrganisationPending, Email };

ViewRight currentViewRight();
ViewNotice currentViewNotice();
