#pragma once

#include <QByteArray>

namespace IPC {

// The wire format: "dorvik_start", the number of following bytes in 8 digits, the client index in 4 digits, the
// message, "dorvik_end".
constexpr int longestMessage = 99999985;
QByteArray frameOf(const QByteArray &message, int clientIndex);

// Reassembles messages from the bytes of one connection, however they are split, and skips garbage.
class FrameReader
{
public:
    void append(const QByteArray &bytes);

    // Takes the oldest message; returns false when no complete one is left.
    bool next(QByteArray &message);

private:
    bool findStart();
    void skipTo(int position);
    int endOfFrame(int start) const;
    bool isWhole(int start) const;
    bool mayBecomeWhole(int start) const;
    bool endsWithMessage(int after) const;
    QByteArray messageOf(int start) const;

    QByteArray m_bytes;
    int m_start = 0; // the bytes before it are consumed
    bool m_isSkipping = false;
};

} // namespace IPC
