#pragma once

#include <QByteArray>

namespace IPC {

// How a message travels: "dorvik_start", the number of bytes after it in 8 digits, the client index in 4 digits,
// the message, "dorvik_end".
constexpr int longestMessage = 99999985;
QByteArray frameOf(const QByteArray &message, int clientIndex);

// Finds the messages in the bytes of one connection, however these are cut, and skips what is no frame.
class FrameReader
{
public:
    void append(const QByteArray &bytes);

    // Takes the oldest message; false when its end has yet to come.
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
    int m_start = 0; // what lies before it is done with
    bool m_isSkipping = false;
};

} // namespace IPC
