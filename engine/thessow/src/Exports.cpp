/*
 * Creates and releases readers through C functions, each of which accepts only the id of its own
 * decoder type.
 */
#include "VoskWinThessow.h"

#include <new>

using namespace vosk;

namespace {

// Both factories build the same class; the configuration decides how it decodes.
int create(bool isRightId, IVoskAVReader **reader)
{
    if (!reader)
        return VERR_INVALID_PARAM;
    *reader = isRightId ? new (std::nothrow) CVoskWinThessow : nullptr;
    // A wrong id and a failed allocation look the same to the caller: a null reader and
    // VERR_UNSUPPORTED.
    return *reader ? VERR_NONE : VERR_UNSUPPORTED;
}

int release(bool isRightId, IVoskAVReader *reader)
{
    if (!reader)
        return VERR_INVALID_PARAM;
    // The virtual destructor lets this deletion through the interface run the whole cleanup of
    // CVoskWinThessow.
    if (isRightId)
        delete reader;
    return VERR_NONE;
}

} // namespace

int CreateHWThessowInstance(int id, IVoskAVReader **reader)
{
    return create(id == WJ2_READER_TYPE_HW, reader);
}

int CreateSWThessowInstance(int id, IVoskAVReader **reader)
{
    return create(id == WJ2_READER_TYPE_SW, reader);
}

int ReleaseHWThessowInstance(int id, IVoskAVReader *reader)
{
    return release(id == WJ2_READER_TYPE_HW, reader);
}

int ReleaseSWThessowInstance(int id, IVoskAVReader *reader)
{
    return release(id == WJ2_READER_TYPE_SW, reader);
}
