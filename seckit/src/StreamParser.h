#pragma once

#include "KeyExchange.h"

// Replaces the segments in a byte stream, which may be split anywhere, by their plain content.
struct zeddon_stream_ctx
{
public:
    explicit zeddon_stream_ctx(zeddon::KeyRequest request) : m_request(std::move(request)) {}

    // Drops malformed segments. After any other failure, which it returns, the rest of the piece is not taken in.
    int zeddon_stream_parse(const uint8_t *content, size_t size);

    // Passes on the bytes that were held back as the possible beginning of a marker.
    void zeddon_stream_parse_flush();

    bool isInsideSegment() const { return m_isInside; }

    // Plain bytes, for the caller to take.
    std::string output;

private:
    int decrypt(size_t start, size_t size);

    const zeddon::KeyRequest m_request;
    std::string m_pending; // the unfinished segment, or up to six plain bytes
    size_t m_searched = 0; // no end marker begins before this position in m_pending
    bool m_isInside = false;
};
