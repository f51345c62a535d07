#include "base/random.h"

#include "base/clock.h"

#include <openssl/rand.h>

#include <cstdlib>
#include <mutex>
#include <utility>

namespace KESHBase {

namespace {

const char alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyzAEIMQUcgkosw";
static_assert(sizeof alphabet == 64 + 1);

std::mutex generatorLock; // guards the two below
std::uint32_t generatorState = 1;
bool isSeeded = false;

std::uint32_t generatorStep()
{
    generatorState = generatorState * 214013 + 2531011;
    return generatorState >> 16;
}

} // namespace

std::string createRandomString(std::size_t length)
{
    const std::lock_guard lock(generatorLock);
    if (!std::exchange(isSeeded, true))
        generatorState = static_cast<std::uint32_t>(nowMs());
    std::string text(length, 0);
    for (char &letter : text)
        letter = alphabet[generatorStep() & 63];
    return text;
}

std::uint32_t createRandomId()
{
    const std::lock_guard lock(generatorLock);
    std::uint32_t id = 0;
    for (int shift = 0; shift < 32; shift += 8)
        id |= (generatorStep() & 0xFF) << shift;
    return id;
}

std::string createSecretString(std::size_t length)
{
    std::string text(length, 0);
    if (RAND_bytes(reinterpret_cast<unsigned char *>(text.data()), static_cast<int>(length)) != 1)
        std::abort(); // there is no safe substitute for the system's entropy
    for (char &letter : text)
        letter = alphabet[letter & 63];
    return text;
}

} // namespace KESHBase
