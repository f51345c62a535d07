/*
 * Creates and deletes splitters for callers of the C interface; releasing null does nothing.
 */
#include "Splitter.h"

#include <Ardley/Results.h>

int CreateSourceInstance(IQuillanSplitter **splitter)
{
    if (!splitter)
        return vosk::VERR_INVALID_PARAM;
    *splitter = new quillan::Splitter;
    return vosk::VERR_NONE;
}

int ReleaseSourceInstance(IQuillanSplitter *splitter)
{
    delete splitter;
    return vosk::VERR_NONE;
}
