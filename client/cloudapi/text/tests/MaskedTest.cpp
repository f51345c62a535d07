#include "cloudapi/text/Masked.h"

#include <gtest/gtest.h>

TEST(Masked, HidesSecretsWhateverTheyStandIn)
{
    const struct
    {
        const char *text, *masked;
    } cases[] = {
        // JSON
        {R"({"code":200,"token":"abc","name":"Ann"})", R"({"code":200,"token":"***","name":"Ann"})"},
        {R"({ "userToken" : "a\"b,c" , "x":1})", R"({ "userToken" : "***" , "x":1})"},
        {R"({"verify_code":1234,"x":[1]})", R"({"verify_code":***,"x":[1]})"},
        {R"({"tokens":["a","b"],"x":{"pwd":"c"}})", R"({"tokens":***,"x":{"pwd":"***"}})"},
        {R"({"secert":"ab\\","token":"c"})", R"({"secert":"***","token":"***"})"},
        {R"({"data":"{\"jwtoken\":\"a\\\"b\",\"x\":1}"})", R"({"data":"{\"jwtoken\":\"***\",\"x\":1}"})"},
        {R"({"data":"{\"pwd\":\"a\\\\\",\"x\":1}"})", R"({"data":"{\"pwd\":\"***\",\"x\":1}"})"},
        {R"({"url":"https://h/p?sToken=a","x":1})", R"({"url":"https://h/p?sToken=***","x":1})"},
        {R"({"n":1,"token":2,"url":"h?pwd=a","x":1})", R"({"n":1,"token":***,"url":"h?pwd=***","x":1})"},
        {R"({"qrcode":"a","sessionid":"b"})", R"({"qrcode":"a","sessionid":"***"})"},
        {"{\"token\" :\r\n\t\"a,b\",\"x\":1}", "{\"token\" :\r\n\t\"***\",\"x\":1}"},
        // forms and addresses
        {"user=\"&password=\"a\"b c&new_pk_secert=d", "user=\"&password=***&new_pk_secert=***"},
        {R"(jsonObject={"productKey":"a"}&x=1)", R"(jsonObject={"productKey":"***"}&x=1)"},
        {"jsonObject=fca0788c", "jsonObject=***"},
        {"https://h/p?X-Amz-Credential=a%2Fb&X-Amz-Signature=ab&x=1",
         "https://h/p?X-Amz-Credential=***&X-Amz-Signature=***&x=1"},
        // headers
        {"Accept-AccessKey:a b\r\nAccept-Time:1\r\ntoken: c\r\n",
         "Accept-AccessKey:***\r\nAccept-Time:1\r\ntoken: ***\r\n"},
        {"Set-Cookie: SESSION=a; Path=/\r\nServer: b\r\n", "Set-Cookie: ***\r\nServer: b\r\n"},
        {"token:\r\nServer: b\r\n", "token:\r\nServer: b\r\n"},
        // no secrets
        {R"({"msg":"the token is too old","type":"token","token":""})",
         R"({"msg":"the token is too old","type":"token","token":""})"},
        {"token", "token"},
        {"", ""},
    };
    for (const auto &item : cases)
        EXPECT_EQ(qv::maskSecrets(item.text), item.masked);
    EXPECT_EQ(fmt::format("reply {}", qv::Masked{"pwd=a"}), "reply pwd=***");
}

TEST(Masked, EndsWithBrokenTexts)
{
    const std::string text = R"({"a":{"token":["x\"{",{"pwd":"\\\"y"}],"secret":"z"},"b":"k?token=1&c"})";
    for (std::size_t length = 0; length <= text.size(); ++length) {
        for (const char *letter : {"x", "y", "z"})
            EXPECT_EQ(qv::maskSecrets(text.substr(0, length)).find(letter), std::string::npos) << length;
    }
}
