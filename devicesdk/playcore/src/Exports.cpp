/*
 * Offers FFDecoder to C callers as plain numbers. A table under one lock maps each number to a
 * shared decoder; a call looks its decoder up, takes a reference, leaves the lock and then works,
 * so a slow picture holds up no other decoder. Standard exceptions are logged and become 0,
 * unknown numbers give -1.
 */
#include <Fallowmere/Fallowmere.h>

#include "FFDecoder.h"

#include <Onnery/Trace.h>

#include <exception>
#include <map>

using playcore::FFDecoder;

namespace {

struct DecoderTable
{
    std::mutex lock; // guards the rest; never held while a decoder works
    int last = 0;
    std::map<int, std::shared_ptr<FFDecoder>> decoders;
};

// It is never destroyed, since other threads may still call the library while the process exits.
DecoderTable &table()
{
    static DecoderTable &table = *new DecoderTable;
    return table;
}

// No exception leaves the library.
template <typename Function>
int withoutExceptions(Function function)
{
    try {
        return function();
    } catch (const std::exception &error) {
        WJ2TraceI("%s", error.what());
        return 0;
    }
}

// Keeps the decoder alive during the operation, even when it is released meanwhile.
template <typename Operation>
int withDecoder(int number, Operation operation)
{
    return withoutExceptions([&] {
        std::shared_ptr<FFDecoder> decoder;
        {
            const std::lock_guard lock(table().lock);
            const auto found = table().decoders.find(number);
            if (found == table().decoders.end())
                return -1;
            decoder = found->second;
        }
        // The cast turns true into 1 and gives both returns the same type, which the lambda needs.
        return int(operation(*decoder));
    });
}

bool isEmpty(const char *path)
{
    return !path || !*path;
}

} // namespace

int CreateDecoder(uintptr_t window)
{
    return withoutExceptions([&] {
        const auto decoder = std::make_shared<FFDecoder>();
        decoder->Init(window);
        const std::lock_guard lock(table().lock);
        // The counter grows only after the insertion, so a failed one uses up no number. With last
        // at 0, the first decoder is stored and returned as 1.
        table().decoders[table().last + 1] = decoder;
        return ++table().last;
    });
}

int InputData(int number, const void *record, int length)
{
    return withDecoder(number, [&](FFDecoder &decoder) {
        if (record && length > 0)
            decoder.Decode(static_cast<const uint8_t *>(record), size_t(length));
        return 0;
    });
}

int StartRecord(int number, const char *path)
{
    // The path is checked first, because a std::string must not be made from null.
    return withDecoder(number, [&](FFDecoder &decoder) { return !isEmpty(path) && decoder.StartRecord(path); });
}

int StopRecord(int number)
{
    return withDecoder(number, [](FFDecoder &decoder) { return decoder.StopRecord(); });
}

int CatchJpg(int number, const char *path)
{
    return withDecoder(number, [&](FFDecoder &decoder) {
        if (!isEmpty(path))
            decoder.CatchJpg(path);
        return !isEmpty(path);
    });
}

int ReleaseDecoder(int number)
{
    return withDecoder(number, [&](FFDecoder &decoder) {
        {
            const std::lock_guard lock(table().lock);
            // Once erased, the number gives -1 to new calls. Calls under way keep their
            // references; Close() waits for a running Decode(), and a later one finds the decoder
            // closed.
            table().decoders.erase(number);
        }
        decoder.Close();
        return 0;
    });
}
