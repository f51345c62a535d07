// All constants are defined here, first in the client's library: they are initialised before the statics of every other
// module and destroyed after the last singleton.

#include "Base64Alphabet.h"
#include "MessageIcons.h"
#include "PagePlaceholders.h"
#include "PartnerServices.h"
#include "PlayerStatus.h"
#include "SettingModes.h"
#include "TimelineEvents.h"
#include "TranslationModules.h"
#include "VideoControls.h"
