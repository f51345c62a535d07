/*
 * Checks the frame format byte for byte, then feeds the reader streams that are cut at all
 * positions, begin with a broken frame or carry the text of a frame inside a message. The reader
 * cases share messagesIn, which empties the reader after each piece, as a frame may become whole
 * with any of them.
 */
#include "Frame.h"

#include <gtest/gtest.h>

#include <QList>

using IPC::frameOf;
using IPC::FrameReader;

namespace {

using Messages = QList<QByteArray>;

Messages messagesIn(std::initializer_list<QByteArray> pieces)
{
    FrameReader reader;
    Messages messages;
    for (const QByteArray &piece : pieces) {
        reader.append(piece);
        for (QByteArray message; reader.next(message);)
            messages += message;
    }
    return messages;
}

} // namespace

TEST(Frame, HasTheFormThatPeersRead)
{
    // 16 is 4 digits of the index, 2 bytes of message and 10 of the end marker.
    EXPECT_EQ(frameOf("{}", 1), "dorvik_start00000016"
                                "0001{}dorvik_end");
    // 14 is the smallest valid length, that of an empty message. The index keeps its last four
    // digits.
    EXPECT_EQ(frameOf("", 12345), "dorvik_start00000014"
                                  "2345dorvik_end");
    EXPECT_EQ(frameOf("", -12345), frameOf("", 12345));
}

TEST(FrameReader, DeliversEachMessageOnceHoweverItIsCut)
{
    // Holds half a marker, noise, an empty message and characters of several bytes, so that some
    // cuts fall inside a character.
    const QByteArray stream = "dorvik_sta" + frameOf("first", 0) + "noise" + frameOf("停 €", 7) + frameOf("", 0);
    for (int first = 0; first <= stream.size(); ++first) {
        for (int second = first; second <= stream.size(); ++second) {
            const Messages messages =
                messagesIn({stream.left(first), stream.mid(first, second - first), stream.mid(second)});
            ASSERT_EQ(messages, (Messages{"first", "停 €", ""})) << "cut at " << first << " and " << second;
        }
    }
}

TEST(FrameReader, LosesNothingBehindAFrameThatLies)
{
    // Each entry breaks one rule. 13 is below the shortest length of 14, and a sign or a letter
    // ends the number too early. 99999999 would make the reader wait for more, were it not for the
    // complete JSON frame that ends the buffer.
    const char *const lies[] = {
        "dorvik_start000000160001{}dorvik_END", // no end
        "dorvik_start000000150001{}dorvik_end", // longer than it says
        "dorvik_start000000200001{}dorvik_end", // shorter than it says
        "dorvik_start999999990001{}dorvik_end", "dorvik_start000000130001dorvik_end",
        "dorvik_start00000abc0001{}dorvik_end", "dorvik_start+00000160001{}dorvik_end",
        "dorvik_start-00000160001{}dorvik_end", "dorvik_startdorvik_start",
    };
    const QByteArray message = R"({"client_id":0,"content":"","type":"grpc_loginsucess"})";
    for (const char *lie : lies) {
        const Messages messages = messagesIn({lie + frameOf(message, 0) + frameOf(message, 0)});
        EXPECT_EQ(messages, (Messages{message, message})) << lie;
    }
}

TEST(FrameReader, TakesAFrameInsideATextForText)
{
    // The inner length is right: 4 + 16 + 10 = 30. After a cut just behind the inner end marker,
    // the buffer ends with a whole frame, yet its escaped quotes are no valid JSON, so the reader
    // must go on waiting for the outer one.
    const QByteArray message = R"({"content":"dorvik_start000000300000{\"type\":\"x\"}dorvik_end"})";
    const QByteArray stream = frameOf(message, 0);
    for (int cut = 0; cut <= stream.size(); ++cut)
        ASSERT_EQ(messagesIn({stream.left(cut), stream.mid(cut)}), Messages{message}) << "cut at " << cut;
}
