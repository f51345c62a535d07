#include <Wexholm/IPC.h>

#include <gtest/gtest.h>

TEST(Message, IsWrittenCompactWithSortedKeys)
{
    QString message;
    IPC::IPC_GetSendMsg(message, 2, "grpc_loginout", "");
    EXPECT_EQ(message, R"({"client_id":2,"content":"","type":"grpc_loginout"})");
}

TEST(Message, IsReadAsFarAsItCanBe)
{
    struct Case
    {
        const char *message;
        int clientId;
        const char *type;
        const char *content;
    };
    const Case cases[] = {
        {R"({"client_id":3,"type":"t","content":"Tür"})", 3, "t", "Tür"},
        {R"({"type":"t","content":{"a":1}})", 0, "t", "{\n    \"a\": 1\n}\n"},
        {R"({"client_id":"3","type":1,"content":{}})", 0, "", ""},
        {R"({"client_id":null,"type":null,"content":null})", 9, "old", "old"},
        {"", 9, "old", "old"},
        {"[1]", 9, "old", "old"},
        {"{}", 9, "old", "old"},
        {R"({"client_id":3,)", 9, "old", "old"},
    };
    for (const Case &expected : cases) {
        int clientId = 9;
        QString type = "old";
        QString content = "old";
        IPC::IPC_ParseSendMsg(expected.message, clientId, type, content);
        EXPECT_EQ(clientId, expected.clientId) << expected.message;
        EXPECT_EQ(type, expected.type) << expected.message;
        EXPECT_EQ(content, expected.content) << expected.message;
    }
}
