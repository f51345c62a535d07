#include <Secrets/Mask.h>

#include <gtest/gtest.h>

TEST(Mask, HidesSecretsInEverySyntax)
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
        {R"(key: a {"ssid":"b","key": "c"})", R"(key: a {"ssid":"b","key": "***"})"},
        {R"({"chanEncryKey":"a","x":1})", R"({"chanEncryKey":"***","x":1})"},
        // forms and URLs
        {"user=\"&password=\"a\"b c&new_pk_secert=d", "user=\"&password=***"},
        {"password=a&b=c&user=d\nnext line", "password=***\nnext line"},
        {"client_id=a&phone=1&sig=b&sign=c&design=d", "client_id=***&phone=1&sig=***&sign=***&design=d"},
        {R"(url:h?token=a,response:{"u":"h?pwd=b&c","x":1})", R"(url:h?token=***,response:{"u":"h?pwd=***","x":1})"},
        {"open rtsp://admin:se@cret@host/a@b", "open rtsp://***@host/a@b"},
        {R"(jsonObject={"productKey":"a"}&x=1)", R"(jsonObject={"productKey":"***"}&x=1)"},
        {"jsonObject=fca0788c", "jsonObject=***"},
        {"https://h/p?X-Amz-Credential=a%2Fb&X-Amz-Signature=ab&x=1",
         "https://h/p?X-Amz-Credential=***&X-Amz-Signature=***&x=1"},
        // headers
        {"Accept-AccessKey:a b\r\nAccept-Time:1\r\ntoken: c\r\n",
         "Accept-AccessKey:***\r\nAccept-Time:1\r\ntoken: ***\r\n"},
        {"Set-Cookie: SESSION=a; Path=/\r\nServer: b\r\n", "Set-Cookie: ***\r\nServer: b\r\n"},
        {"Proxy-Authorization: Basic bGlu\r\nServer: b\r\n", "Proxy-Authorization: ***\r\nServer: b\r\n"},
        {"token:\r\nServer: b\r\n", "token:\r\nServer: b\r\n"},
        // no secrets
        {R"({"msg":"the token is too old","type":"token","token":""})",
         R"({"msg":"the token is too old","type":"token","token":""})"},
        {"TokenStore::clear https://host/a@b", "TokenStore::clear https://host/a@b"},
        {"token", "token"},
        {"", ""},
    };
    for (const auto &item : cases)
        EXPECT_EQ(secrets::mask(item.text), item.masked);
}

TEST(Mask, HidesSecretsInTruncatedLines)
{
    const std::string text = R"({"a":{"token":["x\"{",{"pwd":"\\\"y"}],"secret":"z"},"b":"k?token=1&c"})";
    for (std::size_t length = 0; length <= text.size(); ++length) {
        for (const char *letter : {"x", "y", "z"})
            EXPECT_EQ(secrets::mask(text.substr(0, length)).find(letter), std::string::npos) << length;
    }
}
