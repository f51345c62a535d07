/*
 * Passes result strings on in first-in, first-out order under a lock, and escapes text for JSON.
 */
#include "p2p/ResultTexts.h"

#include <json/writer.h>

namespace netsdk {

void ResultTexts::put(Result result)
{
    constexpr std::size_t most = 16;
    std::lock_guard lock(m_lock);
    // With 16 waiting, the next one empties the queue and is then alone in it.
    if (m_results.size() == most)
        m_results.clear();
    m_results.push_back(std::move(result));
}

std::optional<ResultTexts::Result> ResultTexts::take()
{
    std::lock_guard lock(m_lock);
    if (m_results.empty())
        return std::nullopt;
    Result result = std::move(m_results.front());
    m_results.pop_front();
    return result;
}

std::string quoted(std::string_view text)
{
    Json::StreamWriterBuilder writer;
    writer["emitUTF8"] = true;
    return Json::writeString(writer, std::string(text));
}

} // namespace netsdk
