#include <Ulvering/CUlvering.h>

int CUlvering::Start(char *address, char *header, long long *timeline)
{
    return open(address, header, timeline);
}
