/*
 * Posts forms whose signature is a field of the form itself, so it uses the plain send and not
 * sendSigned. Each signed form is sent as it should be, with a changed signature and empty; an
 * unsigned form is then sent with its object encrypted, plain and damaged.
 */
#include "Client.h"

#include <gtest/gtest.h>

// The signatures were made with md5sum, the encrypted text with `openssl enc -des-ecb`.
TEST(Forms, AreReadWhenTheirSignatureFits)
{
    constexpr int wrongSignature = 401,
                  sessionEnded = 34102; // the latter is returned after the signature check has passed
    const struct
    {
        std::string path, fields, signature;
        int code;
    } cases[] = {
        {"lookup/sigV2/assignRelayIp", R"(accessKey=services-key&jsonObject={"token":"7","deviceid":"1"}&signature=)",
         "d6b289a7bd3a99487714b9554097d996", sessionEnded},
        {"ms/v1/client/config", R"(keys=["playerIdleTime"]&sig=)", "bd6309ae7acbe007561610039300285e", 0},
    };

    const testbed::Service service(plainKeys);
    Client client(service);
    for (const auto &c : cases) {
        SCOPED_TRACE(c.path);
        EXPECT_EQ(client.send("POST", c.path, c.fields + c.signature).code(), c.code);
        // Neither signature begins with 0, so this always changes one digit: "d6b2..." becomes
        // "06b2...".
        EXPECT_EQ(client.send("POST", c.path, c.fields + "0" + c.signature.substr(1)).code(), wrongSignature);
        EXPECT_EQ(client.send("POST", c.path, "").code(), wrongSignature);
    }

    const std::string encrypted = "fca0788c44b635f40b3f0ec6dc99077d56b2b6685aed58c149bdda35a1ff8ce7";
    // Both spellings must get as far as the check of the session, which shows that the object was
    // read.
    for (const std::string &json : {encrypted, std::string(R"({"token":"7","deviceid":"1"})")})
        EXPECT_EQ(client.send("POST", "lookup/getRelayIPList", "jsonObject=" + json).code(), sessionEnded) << json;
    // Without two of its 64 hex digits the text stands for 31 bytes, which is no whole number of
    // DES blocks of 8 bytes.
    EXPECT_EQ(client.send("POST", "lookup/getRelayIPList", "jsonObject=" + encrypted.substr(2)).code(), 34001);
}
