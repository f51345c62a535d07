#include "p2p/SessionParser.h"

#include "common/Log.h"
#include "common/Strings.h"
#include "protocol/Framing.h"

#include <Corvane/Types.h>
#include <RelayMessage.pb.h>

namespace KESH {

SessionParser::SessionParser(std::size_t capacity, Callback callback)
    : m_capacity(capacity), m_callback(std::move(callback)), m_message(std::make_unique<RelayMessage>())
{
}

SessionParser::~SessionParser() = default;

bool SessionParser::feed(std::string_view bytes)
{
    m_pending.append(bytes);
    std::string_view rest = m_pending;
    while (rest.size() > defaultHeadLength && rest.size() >= m_needed) {
        const std::uint64_t frameSize = m_needed = defaultHeadLength + ReadBigEndian(rest, 0, defaultHeadLength);
        if (frameSize > rest.size())
            break;
        const std::string_view body = rest.substr(defaultHeadLength, frameSize - defaultHeadLength);
        const bool isParsed = DecodeLenient(body, *m_message);

        const MediaPackage &package = m_message->media_package();
        if (!isParsed) {
            CORVANE_LOG("drop a frame of %zu bytes that is no message\n", body.size());
        } else if (m_message->type() != RELAY_MEDIA_PACKAGE) {
            m_callback(*m_message, {});
        } else if (package.package_type() == PACKAGE_AUDIO || package.package_type() == PACKAGE_VIDEO) {
            m_needed += package.data_size();
            if (m_needed > rest.size())
                break;
            m_callback(*m_message, rest.substr(frameSize, package.data_size()));
        } else if (package.data_size() <= package.data().size()) {
            m_callback(*m_message, std::string_view(package.data()).substr(0, package.data_size()));
        } else {
            CORVANE_LOG("drop package of type %u: it announces %u bytes and has %zu\n", package.package_type(),
                        package.data_size(), package.data().size());
        }
        rest.remove_prefix(m_needed);
        m_needed = 0;
    }
    m_pending.erase(0, m_pending.size() - rest.size());
    if (m_needed <= m_capacity)
        return true;
    CORVANE_LOG("%p:buf out of memroy,free:%zu,datasize:%llu\n", static_cast<void *>(this), m_capacity,
                static_cast<unsigned long long>(m_needed));
    return false;
}

} // namespace KESH
