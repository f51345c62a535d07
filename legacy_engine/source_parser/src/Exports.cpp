#include <Ketterby/IWJ2Spliter.h>

// PLACEHOLDER: no parser is made yet.
int CreateSourceInstance(uint32_t, IWJ2Spliter **parser)
{
    return parser ? WJ2_ERR_NO_MEMORY : WJ2_ERR_INVALID_PARAM;
}

int ReleaseSourceInstance(uint32_t, IWJ2Spliter *)
{
    return WJ2_ERR_INVALID_PARAM;
}
