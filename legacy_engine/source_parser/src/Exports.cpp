/*
 * Makes and deletes the parser behind the C interface; an unknown id and a failed allocation both
 * give the code 3.
 */
#include "Parser.h"

#include <new>

int CreateSourceInstance(uint32_t id, IWJ2Spliter **parser)
{
    if (!parser)
        return WJ2_ERR_INVALID_PARAM;
    *parser = id == WJ2_SPLITTER_ID ? new (std::nothrow) ketterby::Parser : nullptr;
    return *parser ? WJ2_ERR_NONE : WJ2_ERR_NO_MEMORY;
}

int ReleaseSourceInstance(uint32_t, IWJ2Spliter *parser)
{
    if (!parser)
        return WJ2_ERR_INVALID_PARAM;
    delete parser;
    return WJ2_ERR_NONE;
}
