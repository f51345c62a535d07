/*
 * Tests the settings through their public functions: defaults, a chosen file, the certificate
 * path, the encrypted product keys, concurrent first questions and fatal mistakes. As the settings
 * load once, tests that use different files need a process each. Where a test expects the program
 * to end, EXPECT_EXIT asks the question in a child process, so the parent has still loaded nothing
 * and can go on to another file. The tests of the defaults need DORVIK_DEPLOYMENT to be unset and
 * no deployment.json in the writable folder.
 */
#include <Deployment/Deployment.h>

#include <PlatformOs/Folders.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/evp.h>

#include <cstdlib>
#include <thread>

using testing::Eq;
using testing::ExitedWithCode;

namespace {

// Settings are read once in a process, so each test writes them before its first question.
std::string useSettings(const std::string &content)
{
    // Relative paths in the settings start at this folder, which the certificate test relies on.
    const std::string file = os::writableFolder() + "/own.json";
    EXPECT_TRUE(os::replaceFile(file, content));
    setenv("DORVIK_DEPLOYMENT", file.c_str(), 1);
    return file;
}

// The decrypted values of "productKeys"; empty when the cipher keys don't decrypt them.
std::string decrypt(const std::string &text)
{
    const auto bytes = [](const std::string &value) { return reinterpret_cast<const unsigned char *>(value.data()); };
    // Decoded base64 is shorter than its text, so `cipher` is large enough. Decryption may write
    // up to one block of 16 bytes more than it is given, hence the spare room in `plain`.
    std::string cipher(text.size(), '\0'), plain(text.size() + 16, '\0');
    const auto out = [](std::string &value) { return reinterpret_cast<unsigned char *>(value.data()); };
    const long padding = std::count(text.begin(), text.end(), '=');
    // EVP_DecodeBlock counts padding as decoded bytes. A block of 16 bytes is 24 characters ending
    // in "==", which decode to 18; subtracting 2 gives 16 again. Without that the length would not
    // be a multiple of the block size and the last step would fail.
    const long size = EVP_DecodeBlock(out(cipher), bytes(text), static_cast<int>(text.size())) - padding;

    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    int first = 0, last = 0;
    // AES-128-CBC takes 16 bytes from the key and 16 from the IV, whatever the length of the
    // strings. A wrong key usually shows only in EVP_DecryptFinal_ex, where the padding does not
    // fit.
    const bool isOpen =
        EVP_DecryptInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, bytes(deployment::text("ciphers.aesKey")),
                           bytes(deployment::text("ciphers.aesIv"))) &&
        EVP_DecryptUpdate(context.get(), out(plain), &first, bytes(cipher), static_cast<int>(size)) &&
        EVP_DecryptFinal_ex(context.get(), out(plain) + first, &last);
    return isOpen ? plain.substr(0, first + last) : std::string();
}

} // namespace

TEST(Deployment, GivesDefaultsWithoutAFile)
{
    EXPECT_EQ(deployment::text("hosts.production.discovery"), "https://localhost:24443/");
    EXPECT_EQ(deployment::text("partner.signOnKey"), "Tb#v94&Kelmz");
    // filePath only builds the name, while extraCertificateFile also looks for the file, which
    // must not exist here.
    EXPECT_EQ(deployment::filePath("extraCertificateFile"), os::programFolder() + "/config/testbed/authority.pem");
    EXPECT_EQ(deployment::extraCertificateFile(), "");
}

TEST(Deployment, SaysWhenTheChosenFileIsMissing)
{
    setenv("DORVIK_DEPLOYMENT", "/missing.json", 1);
    // The warning appears while the settings load, so the first question has to be asked inside
    // the child. Its exit code tells whether the default was still given.
    EXPECT_EXIT(std::exit(deployment::text("service") == "https://localhost:24443" ? 0 : 1), ExitedWithCode(0),
                "/missing.json: DORVIK_DEPLOYMENT names this file, but it is not there; the defaults hold");
}

TEST(Deployment, PointsEverythingAtTheChosenService)
{
    useSettings(R"({
        "service": "https://cameras.example/",             // the slash does no harm
        "hosts": { "staging": { "discovery": "https://staging.example/d/" } }
    })");
    EXPECT_EQ(deployment::text("service"), "https://cameras.example");
    // This default contains the service address and follows it; the staging one is replaced by a
    // fixed URL and does not.
    EXPECT_EQ(deployment::text("hosts.production.discovery"), "https://cameras.example/");
    EXPECT_EQ(deployment::text("hosts.staging.discovery"), "https://staging.example/d/");
    EXPECT_EQ(deployment::text("storage.accessKeyId").size(), 20u);
}

TEST(Deployment, FindsTheExtraCertificateBesideItsFile)
{
    useSettings(R"({ "extraCertificateFile": "certificates/own.pem" })");
    // The same process asks before and after the file exists, which shows that a missing
    // certificate is not remembered.
    EXPECT_EQ(deployment::extraCertificateFile(), "");

    const std::string folder = os::writableFolder() + "/certificates";
    ASSERT_TRUE(os::makeFolder(folder) && os::replaceFile(folder + "/own.pem", "-"));
    EXPECT_EQ(deployment::extraCertificateFile(), folder + "/own.pem");
}

TEST(Deployment, HoldsProductKeysThatItsCipherKeysOpen)
{
    for (const std::string group : {"start", "services", "accounts"}) {
        // decrypt() gives an empty string on failure, so any content proves that the cipher keys
        // fit; the secret must also have its full length.
        EXPECT_NE(decrypt(deployment::text("productKeys." + group + ".key")), "") << group;
        EXPECT_EQ(decrypt(deployment::text("productKeys." + group + ".secret")).size(), 24u) << group;
    }
}

TEST(Deployment, AnswersManyThreadsAtOnce)
{
    // Nothing is asked before the threads start, so they compete to load the settings. The later
    // rounds read the finished tree.
    useSettings(R"({ "service": "https://cameras.example" })");
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([] {
            for (int round = 0; round < 100; ++round)
                EXPECT_EQ(deployment::text("storage.endpoint"), "https://cameras.example");
        });
    }
    for (std::thread &thread : threads)
        thread.join();
}

TEST(Deployment, EndsTheProgramWithThePlaceOfAMistake)
{
    const struct
    {
        const char *content;
        const char *message; // behind the name of the file
    } mistakes[] = {
        {"{\n  \"service\": \"secret\"\n  \"hosts\": {}\n}", ":3:9: expected \",\" or \"}\""},
        {"{\n  \"service\": \"secret\",\n}", ":3:1: expected a name in quotes, or no comma before"},
        {"{\n  \"service\": \"secret,\n}", ":2:22: expected a closing quote"},
        {R"({ "service": "secret\word" })", ":1:22: expected \\\\ for a backslash"},
        {"{ \"service\": \"secret\xFF\" }", ":1:21: expected UTF-8"},
        {"{ \"service\": secret }", ":1:14: expected a value"},
        {"{ \"service\": 1e999 }", ": a number in it is too large"},
        {"", ":1:1: expected a value"},
        {"[]", ": expected a group in braces"},
        {R"({ "service": 443 })", ": service: expected a text in quotes"},
        {R"({ "hosts": { "staging": { "discovery": ["secret"] } } })",
         ": hosts.staging.discovery: expected a text in quotes"},
        {R"({ "database": { "Password": "secret" } })",
         ": database.Password: there is no such setting, only password, user"},
    };
    for (const auto &[content, message] : mistakes) {
        const std::string file = useSettings(content);
        // Eq compares everything the child printed, so a message that also quoted the value
        // "secret" would fail.
        EXPECT_EXIT(deployment::text("service"), ExitedWithCode(2), Eq(file + message + "\n")) << content;
    }
}

TEST(Deployment, EndsAProgramThatAsksWrongly)
{
    // The pattern may match any part of the output. The walk already stops at "nowhere", but the
    // message names the whole path.
    EXPECT_EXIT(deployment::text("hosts.nowhere.discovery"), ExitedWithCode(2),
                "asked for the setting \"hosts.nowhere.discovery\", which does not exist");
    EXPECT_EXIT(deployment::number("service"), ExitedWithCode(2), "as a whole number, but it is a text in quotes");
}
