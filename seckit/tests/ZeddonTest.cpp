/*
 * Exercises the zeddon_ calls against a testbed service that the test process starts itself. The
 * fixture opens a session with that service, and zeddon_init uses its token to fetch a key, which
 * is kept under the pair of user and camera. The decrypting calls then find the key by the same
 * pair, so an init must have succeeded before encrypted content can be read. Faults queued in the
 * service and its record of requests show how failures, retries and the cache behave.
 */
#include <Deployment/Deployment.h>
#include <Testbed/Protection.h>
#include <Testbed/Service.h>
#include <Zeddon/Zeddon.h>

#include <gtest/gtest.h>

#include <thread>

using testbed::encryptSegment;
using testbed::Fault;

namespace {

constexpr char user[] = "1", camera[] = "WW24014004", path[] = "iot/zeddon/raw";

uint8_t *bytes(std::string &text)
{
    return reinterpret_cast<uint8_t *>(text.data());
}

// Every fifth step adds the bytes 0, 0, 1, so the plain content is full of patterns like the start
// codes of video. The explicit length 3 is needed because the literal begins with a null byte. A
// step can overshoot `size` by two bytes, which substr cuts off.
std::string sample(size_t size)
{
    std::string text;
    for (size_t i = 0; text.size() < size; ++i)
        text += i % 5 ? std::string(1, char(i * 7)) : std::string("\0\0\1", 3);
    return text.substr(0, size);
}

struct Decryption : testing::Test
{
    // The plain content, or the result code.
    template <typename Function>
    std::string decrypt(Function function, std::string content)
    {
        // The output buffer is as long as the input, so these tests rely on decryption never
        // making content longer.
        std::string result(content.size(), '?');
        int size = 0;
        const int code = function(user, camera, nullptr, bytes(content), int(content.size()), bytes(result), &size);
        return code == ZEDDON_OK ? result.substr(0, size) : std::to_string(code);
    }

    int init(const char *userId = user) { return zeddon_init(userId, camera, request.c_str()); }

    int waitForFetch()
    {
        // Polls without a time limit: a fetch that never ends hangs the test.
        while (zeddon_is_inited(user, camera, nullptr) == ZEDDON_INITING)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return zeddon_is_inited(user, camera, nullptr);
    }

    testbed::Service service;
    // Must stay below `service`, since members are initialised in the order of their declaration.
    const std::string request = R"({"token":")" + service.openSession() + R"("})";
};

TEST_F(Decryption, DecryptsEveryVersionAndAlgorithmWithAFetchedKey)
{
    // Without a key an encrypted segment is an error, while content without segments passes
    // through unchanged.
    EXPECT_EQ(decrypt(zeddon_decrypt_frame, encryptSegment(camera, "secret")), "209");
    EXPECT_EQ(decrypt(zeddon_decrypt_frame, "plain"), "plain");
    ASSERT_EQ(init(), ZEDDON_OK);
    // The second call finds the key already there, so the service sees one request.
    ASSERT_EQ(init(), ZEDDON_OK);
    EXPECT_EQ(service.requests(path).size(), 1u);

    const std::string prefix(32, 'p');
    for (const int version : {1, 2, 3}) {
        for (const int algorithm : {0, 3}) {
            // 176 is a multiple of 16 and 1001 is not, so segments with and without an incomplete
            // last 16-byte block are covered.
            for (const size_t size : {176, 1001}) {
                const std::string plain = sample(size), segment = encryptSegment(camera, plain, version, algorithm);
                EXPECT_EQ(decrypt(zeddon_decrypt_frame, "head" + segment + "-" + segment + "tail"),
                          "head" + plain + "-" + plain + "tail");
                EXPECT_EQ(decrypt(zeddon_decrypt, prefix + segment), prefix + plain);
            }
        }
    }
}

TEST_F(Decryption, RefusesDamagedSegments)
{
    ASSERT_EQ(init(), ZEDDON_OK);
    const std::string good = encryptSegment(camera, sample(200));
    // Copies the good segment and overwrites the single byte at `offset`, so each case has one
    // defect.
    const auto with = [&](size_t offset, char value) { return std::string(good).replace(offset, 1, 1, value); };
    for (const std::string &segment : {with(8, 4), with(9, 1), with(30, 1), with(36, 9), good.substr(0, 33) + "QAWLWXJ",
                                       std::string("JXWLWAQAWLWXJ")}) {
        // The two functions differ on damage: zeddon_decrypt fails as a whole,
        // zeddon_decrypt_frame drops the segment and keeps what surrounds it.
        EXPECT_EQ(decrypt(zeddon_decrypt, segment), "208");
        EXPECT_EQ(decrypt(zeddon_decrypt_frame, "a" + segment + "b"), "ab");
    }
    EXPECT_EQ(decrypt(zeddon_decrypt_frame, encryptSegment("another camera", "secret")), "201");
}

TEST_F(Decryption, DecryptsAStreamHoweverItIsSplit)
{
    ASSERT_EQ(init(), ZEDDON_OK);
    // Begins and ends with text that resembles the start of a segment but belongs to none. It has
    // to come out unchanged, at the latest when the stream is finished.
    std::string stream = "JXW" + encryptSegment(camera, "one") + encryptSegment(camera, "two") + "JXWLWA";
    for (size_t pieceSize = 1; pieceSize <= stream.size(); ++pieceSize) {
        char written[64] = {};
        FILE *output = fmemopen(written, sizeof written, "w");
        zeddon_stream_ctx *handle = zeddon_decrypt_stream_start(user, camera, nullptr);
        for (size_t at = 0; at < stream.size(); at += pieceSize)
            zeddon_decrypt_stream(handle, bytes(stream) + at, int(std::min(pieceSize, stream.size() - at)), output);
        EXPECT_EQ(zeddon_decrypt_stream_finish(handle, output), ZEDDON_OK);
        // Closing flushes the output into `written`, so the comparison has to come afterwards.
        fclose(output);
        ASSERT_STREQ(written, "JXWonetwoJXWLWA") << pieceSize;
    }
}

TEST_F(Decryption, ReportsATruncatedFileAndAFullDisk)
{
    ASSERT_EQ(init(), ZEDDON_OK);
    const auto decryptFile = [](std::string content, const char *target) {
        FILE *input = fmemopen(content.data(), content.size(), "r"), *output = fopen(target, "w");
        // The code is taken before fclose, so the function itself has to notice a failed write
        // that stdio may have buffered.
        const int code = zeddon_decrypt_file(user, camera, nullptr, input, output);
        fclose(input);
        fclose(output);
        return code;
    };
    const std::string file = encryptSegment(camera, sample(10000));
    EXPECT_EQ(decryptFile(file, "/dev/null"), ZEDDON_OK);
    EXPECT_EQ(decryptFile(file.substr(0, 9000), "/dev/null"), ZEDDON_ERR_DATA);
    EXPECT_EQ(decryptFile(file, "/dev/full"), ZEDDON_ERR_INTERNAL);
}

TEST_F(Decryption, AFailedRequestLeavesNoKey)
{
    for (const Fault::Kind kind : {Fault::Empty, Fault::NotJson, Fault::CutOff}) {
        service.addFault(path, {kind});
        EXPECT_EQ(init(), ZEDDON_ERR_RESPONSE) << kind;
    }
    EXPECT_EQ(zeddon_init(user, camera, R"({"token":"expired"})"), testbed::keyRequestRefused);
    EXPECT_EQ(init(std::string(257, '1').c_str()), ZEDDON_ERR_PARAM);
    EXPECT_EQ(zeddon_is_inited(user, camera, nullptr), ZEDDON_ERR_NOT_INITED);
}

TEST_F(Decryption, RetriesInTheBackgroundUpToTheLimit)
{
    // Three answers in a row are empty. The first run gives up within them and the second outlasts
    // them, so the fourth request is the one that brings the key.
    service.addFault(path, {Fault::Empty, 0, 3});
    ASSERT_EQ(zeddon_init_async(user, camera, request.c_str(), 1, 2), ZEDDON_OK);
    EXPECT_EQ(zeddon_init_async(user, camera, request.c_str(), 1, 2), ZEDDON_INITING);
    EXPECT_EQ(waitForFetch(), ZEDDON_ERR_NOT_INITED);
    ASSERT_EQ(zeddon_init_async(user, camera, request.c_str(), 1, 2), ZEDDON_OK);
    EXPECT_EQ(waitForFetch(), ZEDDON_OK);
    EXPECT_EQ(service.requests(path).size(), 4u);

    // Stopping the fetches leaves finished keys alone; only a release removes them.
    zeddon_stop_all_init();
    EXPECT_EQ(zeddon_is_inited(user, camera, nullptr), ZEDDON_OK);
    zeddon_release(user, camera, nullptr);
    EXPECT_EQ(zeddon_is_inited(user, camera, nullptr), ZEDDON_ERR_NOT_INITED);
}

TEST_F(Decryption, HoldsNoMoreThan512Keys)
{
    for (int i = 0; i < 512; ++i)
        ASSERT_EQ(init(("user" + std::to_string(i)).c_str()), ZEDDON_OK);
    EXPECT_EQ(init(), ZEDDON_ERR_CACHE_FULL);
    EXPECT_EQ(zeddon_init_async(user, camera, nullptr, 1, 1), ZEDDON_ERR_CACHE_FULL);
    zeddon_release_all();
    EXPECT_EQ(init(), ZEDDON_OK);
}

TEST(KeyServerConnection, NeedsACertificateFromATrustedCa)
{
    const testbed::Service service;
    // Has to follow the start of the service: a result of 0 proves that the file existed until
    // now.
    ASSERT_EQ(std::remove(deployment::extraCertificateFile().c_str()), 0);
    EXPECT_EQ(zeddon_init(user, camera, nullptr), ZEDDON_ERR_NETWORK);
    EXPECT_TRUE(service.requests(path).empty());
}

} // namespace
