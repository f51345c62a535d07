/*
 * Takes the organisation's requests from signature to session against a service started in each
 * test. Signatures and encrypted values made with openssl serve as fixed expectations, so an error
 * shared by client and service would still show. The session tests work in steps: the first answer
 * names an organisation, the login with that name yields a token, and the token stored in the
 * client goes along with each later signed request.
 */
#include "Client.h"

#include <Deployment/Deployment.h>

#include <gmock/gmock.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

using testbed::Fault;

namespace {

// md5sum of the password "willow".
const std::string willow = "592cec0a3fc4d8cf9b6e57a09bff554b";

// The caller also chooses the name of the member that holds the proof, so the same body serves for
// a password, for a code and for a name that the service does not know.
std::string preLogin(const std::string &user, const std::string &member, const std::string &proof)
{
    return Json{{"username", user}, {member, proof}, {"orgType", 1}, {"productKey", "services-key"}}.dump();
}

Json login(const std::string &organisation)
{
    // The JSON library reads a list of pairs that each begin with a string as an object, so these
    // braces need no further type.
    return {{"username", "13800000001"},
            {"pwd", willow},
            {"productKey", "services-key"},
            {"orgName", organisation},
            {"clientInfo", {{"clientType", "qt"}, {"clientVersion", "2.2.4"}, {"systemVersion", "2.2.4"}}},
            {"returnOrg", true},
            {"returnVirtualUser", true},
            {"returnRootBranches", true}};
}

// A key for one request, encrypted as only the service can read it.
std::string securityKey(const std::string &key)
{
    // The settings hold only the inner text of the key, and the PEM reader needs the lines around
    // it.
    const std::string text = "-----BEGIN PUBLIC KEY-----\n" + deployment::text("organisation.loginPublicKey") +
                             "\n-----END PUBLIC KEY-----\n";
    // The BIO reads from the string without copying it, so the text must outlive the BIO.
    BIO *bio = BIO_new_mem_buf(text.data(), static_cast<int>(text.size()));
    EVP_PKEY *publicKey = PEM_read_bio_PUBKEY(bio, nullptr, nullptr, nullptr);
    EVP_PKEY_CTX *context = EVP_PKEY_CTX_new(publicKey, nullptr);
    EVP_PKEY_encrypt_init(context);
    EVP_PKEY_CTX_set_rsa_padding(context, RSA_PKCS1_PADDING);
    // Room for a key of up to 2048 bits: its 256 bytes of cipher become 344 characters of base64
    // and a closing zero.
    unsigned char cipher[256], base64[400];
    size_t size = sizeof cipher;
    // The size goes in as the room in the buffer and comes back as the number of bytes written.
    EVP_PKEY_encrypt(context, cipher, &size, reinterpret_cast<const unsigned char *>(key.data()), key.size());
    // Writes no line breaks, so the result fits into a header, and ends it with a zero, on which
    // the conversion to a string relies.
    EVP_EncodeBlock(base64, cipher, static_cast<int>(size));
    EVP_PKEY_CTX_free(context);
    EVP_PKEY_free(publicKey);
    BIO_free(bio);
    return reinterpret_cast<char *>(base64);
}

} // namespace

// Made with openssl: K = HMAC(key "services-key|1700000000000|/PATH", "services-secret-01"), then HMAC(key K, SHA-256
// of the content), where HMAC is `openssl dgst -sha256 -mac HMAC -macopt key:...` or, for K, `hexkey:...`.
TEST(Signature, IsTheOneThatOpenSslMakes)
{
    struct
    {
        // The query is what travels and the content is what is signed. For the GET they differ:
        // %22 and %20 are sent, but the signature covers the quotation mark and the space.
        std::string method, path, query, content, signature;
    } const cases[] = {{"POST", "ms/v1/verifycodes", "", R"({"phone":"13800000001","type":1})",
                        "545ec67975d1e1a59be1e7a6e1b357876d2bf0c32e5258c012b683c8096d54a5"},
                       {"GET", "api/v1/orgs/config", "?ids=[%227%22%2C%228%22]&name=x%20y", R"(ids=["7","8"]&name=x y)",
                        "193e3dfec7bd5d5b30c87688630bfd626eec85e685ffcc5bcda3edcc0c178f50"},
                       {"DELETE", "api/v1/users/sessions", "", "",
                        "e41e31441d1c40a40da8106436cd16d842d4d62095e4319d8f112455d61057cb"}};

    const testbed::Service service(plainKeys);
    Client client(service);
    for (const auto &c : cases) {
        SCOPED_TRACE(c.method + " " + c.path);
        EXPECT_EQ(signatureOf("services-key", "services-secret-01", "1700000000000", c.path, c.content), c.signature);
        // Uses send, because sendSigned would put in the present time and the signature would no
        // longer fit.
        const auto codeFor = [&](const std::string &signature) {
            return client
                .send(c.method, c.path + c.query, c.method == "GET" ? "" : c.content,
                      {"Accept-AccessKey:services-key", "Accept-Time:1700000000000", "Accept-Sign:" + signature,
                       "Content-Type:application/json"})
                .code();
        };
        // Only the signature is judged here. A request may still be refused for another reason,
        // such as the missing token of the DELETE.
        EXPECT_NE(codeFor(c.signature), 401);
        // None of the three signatures begins with 0, so the changed digit makes each of them
        // wrong.
        EXPECT_EQ(codeFor("0" + c.signature.substr(1)), 401);
    }
}

// This request carries its key, time and signature in the form instead of in headers. The
// signature belongs to exactly these values, so a change to any signed field needs a new one.
TEST(Discovery, NamesEachServiceToAClientThatSignsWithTheKeyForTheStart)
{
    // Made with openssl: HMAC(K2, SHA-256 of "id=...&key=start-key&mac=...&ver=1.0.0&time=1700000000000"), where K2 is
    // HMAC(K1, "dns-server") and K1 is HMAC("start-secret-0001", "20231114").
    const std::string signature = "ec7d77bdd19d523aaa7f3c0fa58c8be56a7ee2799bef80cb450a80458e2aa37c";
    const testbed::Service service(plainKeys);
    Client client(service);
    const auto discover = [&](const std::string &sign) {
        return client.send("POST", "service/platform/global/address",
                           R"(request_address={"product_key":"start-key","device_unique":"pc-sdk-pc_1",)"
                           R"("services":["all"],"version":"1.0.0"}&request_id=0123456789abcdef&sign=)" +
                               sign + "&timestamp=1700000000000");
    };
    const Answer answer = discover(signature);
    // Stops here on a refusal, since the lines below read members that only a successful answer
    // has.
    ASSERT_EQ(answer.code(), 200) << answer.body;
    const Json data = answer.json()["data"];
    std::map<std::string, std::string> addresses;
    for (const Json &service : data["addresses"]["china"])
        addresses[service["name"]] = service["url"];
    const std::string place = ".localhost" + service.url().substr(service.url().rfind(':'));
    // Compares the whole map, so a service too many fails the test just as a missing one does.
    EXPECT_EQ(addresses, (std::map<std::string, std::string>{{"bms_server_ip", "organisation" + place},
                                                             {"drune_server_ip", "gateway" + place},
                                                             {"camera_setting_server_ip", "devices" + place},
                                                             {"api_server_ip", "recordings" + place},
                                                             {"auto_update_server_ip", "updates" + place}}));
    EXPECT_EQ(discover("0" + signature.substr(1)).code(), 401);
}

TEST(OrganisationLogin, OpensRenewsAndClosesASession)
{
    testbed::Service service(plainKeys);
    Client client(service);
    // The first step opens no session. It lists the organisations of the user, and the login below
    // takes its name from the first.
    const Json organisations =
        client.sendSigned("POST", "ms/v1/users/sessions/pre", preLogin("13800000001", "pwd", willow)).json();
    const Json data = client
                          .sendSigned("POST", "api/v1/users/sessions",
                                      login(organisations["data"][0]["orgName"]).dump(), {"flowInfo: nt=9"})
                          .json()["data"];
    EXPECT_EQ(data["user"]["phone"], "13800000001");
    EXPECT_TRUE(data["user"]["tokenExpireTime"].is_string()) << "numbers of 64 bits travel as text";
    EXPECT_EQ(data["org"]["id"], organisations["data"][0]["id"]);
    EXPECT_EQ(data["org"]["virtualUserVOList"][0]["productKey"], "accounts-key");
    EXPECT_EQ(data["rootBranches"][0]["id"], "100");

    constexpr int sessionEnded = 34102;
    // The client has no token yet, so the header goes out without a value.
    EXPECT_EQ(client.sendSigned("PUT", "api/v1/users/sessions").code(), sessionEnded) << "without a token";
    client.token = data["user"]["token"];
    // Renewing hands out another token, but the client keeps sending the old one until it is
    // replaced below. The request in between depends on that order.
    const Json renewed = client.sendSigned("PUT", "api/v1/users/sessions").json()["data"];
    EXPECT_TRUE(renewed["expireTime"].is_string());
    EXPECT_EQ(client.sendSigned("GET", "api/v1/users/sessions").code(), sessionEnded) << "with the former token";
    client.token = renewed["token"];
    // The fault is used up by one request: the next is refused although its token is right, and
    // the one after it succeeds with the same token.
    service.addFault("api/v1/users/sessions", {Fault::WrongToken});
    EXPECT_EQ(client.sendSigned("GET", "api/v1/users/sessions").code(), sessionEnded);
    // The query is signed as content here, and it asks for the organisation alone.
    const Json again = client.sendSigned("GET", "api/v1/users/sessions", "returnOrg=true").json()["data"];
    EXPECT_EQ(again["org"]["orgName"], organisations["data"][0]["orgName"]);
    EXPECT_FALSE(again.contains("rootBranches")) << "nobody asked for them";
    EXPECT_EQ(client.sendSigned("DELETE", "api/v1/users/sessions").code(), 200);
    // The client still sends its token, so the refusal comes from the closed session.
    EXPECT_EQ(client.sendSigned("GET", "api/v1/users/sessions").code(), sessionEnded);
}

TEST(OrganisationLogin, RefusesWithTheCodeThatClientsExplain)
{
    const testbed::Service service(plainKeys);
    Client client(service);
    const auto codeFor = [&](const std::string &user, const std::string &member, const std::string &proof) {
        return client.sendSigned("POST", "ms/v1/users/sessions/pre", preLogin(user, member, proof)).code();
    };
    // The accepted login comes first, to show that the refusals below are due to the one value
    // that each of them changes.
    EXPECT_EQ(codeFor("13800000001", "verifyCode", "246810"), 200);
    EXPECT_EQ(codeFor("13800000001", "verifyCode", "246811"), 34019);
    EXPECT_EQ(codeFor("13800000001", "pwd", "cb734061bae7ee860a4e57d8f9c29b1d"), 45105);
    // The proof is right but stands under a name the service does not read, which counts as a
    // malformed request and not as a wrong password.
    EXPECT_EQ(codeFor("13800000001", "password", willow), 34001);
    EXPECT_EQ(codeFor("13900000000", "pwd", willow), 34111);
    EXPECT_EQ(codeFor("13800000004", "verifyCode", "246810"), 34113);
}

TEST(OrganisationLogin, ServesTheSignInWindow)
{
    const testbed::Service service(plainKeys);
    Client client(service);
    // Replaces the client's default keys with those of the settings. The form below names the same
    // key as its product key.
    client.accessKey = deployment::text("organisation.accessKey");
    client.secret = deployment::text("organisation.signingKey");
    // Has no braces, so that it can stand alone in an object or follow a code.
    const std::string phone = R"("phone":"13800000001","type":1)";
    EXPECT_EQ(client.sendSigned("POST", "ms/v1/verifycodes", "{" + phone + "}").code(), 0);
    EXPECT_EQ(client.sendSigned("POST", "ms/v1/verifycodes/exists", "{\"code\":\"246810\"," + phone + "}").code(), 0);
    EXPECT_EQ(client.sendSigned("POST", "ms/v1/verifycodes/exists", "{\"code\":\"1\"," + phone + "}").code(), 34019);

    // The phone number under the key "0123456789abcdef", and the account's secret under the first 16 characters of the
    // time and the phone number, both made with `openssl enc -aes-128-cbc`.
    const std::string form = "username=13800000001&username_enc=cUTYryFUWbV98neIEFuvJw%3D%3D&verify_code=" + willow +
                             "&productKey=" + client.accessKey + "&timestamp=1700000000000&type=qtWeb";
    const auto signIn = [&](const std::string &key) {
        // The body stays the same for each call; only the key in the header changes.
        return client.sendSigned("POST", "app/v1/user/login", form, {"Security-Key:" + securityKey(key)});
    };
    const Answer answer = signIn("0123456789abcdef");
    ASSERT_EQ(answer.code(), 0) << answer.body;
    const Json data = answer.json()["data"];
    EXPECT_EQ(data["secert"], "uMSkgl9583aaJCb4ZtHljuD5R6PnGWQgQxN9CWUL8wo=");
    EXPECT_EQ(data["storeVirUsrList"][0]["virtualUser"]["productKey"], data["productKey"]);
    // The phone number in the form is still encrypted under the first key, so it cannot be read
    // with this one.
    EXPECT_EQ(signIn("fedcba9876543210").code(), 34001);

    // The session opened by the form also serves the signed requests that follow.
    client.token = data["token"];
    const Json configuration = client.sendSigned("GET", "api/v1/orgs/config").json();
    // Such a key takes 294 bytes in DER, and 294 / 3 * 4 is 392 characters of base64.
    EXPECT_EQ(configuration["data"]["dataKey"].get<std::string>().size(), 392u) << "an RSA key of 2048 bits";
    EXPECT_EQ(client.sendSigned("GET", "api/v1/orgs/3001", "id=3001").json()["data"]["id"], 3001);
}
