// Every constant is set up here, as the first thing in the client's library: whatever else includes these headers, the
// constants are there before all that the other rooms set up, and until the last singleton has gone.

#include "AlarmTypes.h"
#include "Base64Alphabet.h"
#include "Languages.h"
#include "MessageIcons.h"
#include "PagePlaceholders.h"
#include "PartnerServices.h"
#include "PlayerStatus.h"
#include "SettingModes.h"
#include "VideoControls.h"
