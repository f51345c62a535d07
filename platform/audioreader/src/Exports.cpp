/*
 * Creates and deletes the reader behind the C interface, for a single id.
 */
#include "AudioReader.h"

#include <Ardley/Results.h>

int CreateTessaryInstance(int id, ITessaryReader **reader)
{
    if (id != kTessaryReaderId || !reader)
        return vosk::VERR_INVALID_PARAM;
    *reader = new tessary::AudioReader;
    return vosk::VERR_NONE;
}

int ReleaseTessaryInstance(int id, ITessaryReader *reader)
{
    if (id != kTessaryReaderId)
        return vosk::VERR_INVALID_PARAM;
    // The interface's destructor is protected, so deletion needs the concrete class. Null does
    // nothing.
    delete static_cast<tessary::AudioReader *>(reader);
    return vosk::VERR_NONE;
}
