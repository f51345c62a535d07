/*
 * Creates and deletes converters for callers that know only the interface; both functions accept
 * no id but WJ2_GILDRY_ID.
 */
#include "CGildry.h"

int CreateGildryInstance(unsigned id, IWJ2Gildry **converter)
{
    if (!converter)
        return WJ2_ERR_INVALID_PARAM;
    *converter = nullptr;
    if (id != WJ2_GILDRY_ID)
        return WJ2_ERR_INVALID_PARAM;
    *converter = new (std::nothrow) CGildry;
    return *converter ? WJ2_ERR_NONE : WJ2_ERR_NO_MEMORY;
}

int ReleaseGildryInstance(unsigned id, IWJ2Gildry *converter)
{
    if (!converter || id != WJ2_GILDRY_ID)
        return WJ2_ERR_INVALID_PARAM;
    // The destructor is virtual and closes a conversion that still runs.
    delete converter;
    return WJ2_ERR_NONE;
}
