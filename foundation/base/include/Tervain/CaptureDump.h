#pragma once

#include <Tervain/Export.h>
#include <Tervain/Singleton.h>

namespace Base {

// Leaves a dump of the program in the folder "dump" when it crashes. A program calls it once, early in its main
// routine:
//
//     Base::CCaptureDump::GetInstance()->StartGenerateMiniDump();
class CCaptureDump : public CSingleton<CCaptureDump>
{
public:
    TERVAIN_API void StartGenerateMiniDump();
};

} // namespace Base
