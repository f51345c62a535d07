#include <Quenby/Quenby.h>

Quenby *JsBridgeInst()
{
    static Quenby bridge;
    return &bridge;
}
