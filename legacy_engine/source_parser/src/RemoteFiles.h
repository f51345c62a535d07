#pragma once

#include <PlatformMedia/InputStream.h>
#include <SourceFeeds/Feed.h>

namespace ketterby {

// Lets a demuxer read files over HTTP. A connection that breaks is made again, to go on from there. A segment that the
// server refuses is left out.
class RemoteFiles final : public media::InputOpener
{
public:
    explicit RemoteFiles(feeds::FeedOutput &output) : m_output(output) {}

    std::unique_ptr<media::InputStream> open(const std::string &url) override;
    bool isInterrupted() override { return m_isLost || m_output.isCancelled(); }

    // Why the last file could not be read to its end, like a result of Feed::run; else 0.
    int error() const { return m_error; }

private:
    class File;

    feeds::FeedOutput &m_output;
    int m_error = 0;
    bool m_isLost = false; // the server cannot be reached any more
};

} // namespace ketterby
