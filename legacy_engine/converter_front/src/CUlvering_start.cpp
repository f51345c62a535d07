/*
 * Opens an address on the current engine; 0 without an engine.
 */
#include <Ulvering/CUlvering.h>

int CUlvering::Start(char *address, char *header, long long *timeline)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("Start");
    return converter && open(*converter, address, header, timeline);
}
