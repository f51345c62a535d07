#include <Tervain/Paths.h>

#include <PlatformOs/Folders.h>
