/*
 * Signs users in and out, in two ways that share the same accounts and sessions. REST clients
 * open, describe, renew and close a session under one path, while the sign-in window and the store
 * service's client share another. Both ways identify the user with accountOf() and open a session
 * for the account's phone number. A sign-in in the window also leaves its token in the account as
 * "windowToken", which the next such sign-in uses to kick it out, and which renewSession keeps up
 * to date.
 */
#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"

#include <Deployment/Deployment.h>

namespace testbed {

namespace {

// The product key comes twice, in the body and in a header, and both must agree.
void checkProductKey(const Call &call)
{
    if (text(call.fields, "productKey") != call.request.header("Accept-AccessKey"))
        throw Refusal{InvalidParameter, "\"productKey\" differs from the header \"Accept-AccessKey\""};
}

// An account has a name, too, which clients get and may sign in with.
std::string userName(const Json &account)
{
    // Derived from the id and not stored: account 12 is "user-12". Ids must be numbers, since
    // dump() would put a text in quotation marks.
    return "user-" + account.at("id").dump();
}

Json *findAccount(State &state, const std::string &phoneOrUserName)
{
    // The pointer leads into the state, so callers can change the account through it. Null means
    // that neither a phone number nor a user name fits.
    for (Json &account : state.organisation["accounts"]) {
        if (account.at("phone") == phoneOrUserName || userName(account) == phoneOrUserName)
            return &account;
    }
    return nullptr;
}

// A user authenticates with the password's MD5 in lower-case hexadecimal, or with a verification code.
Json &accountOf(Call &call, const std::string &proof)
{
    Json *account = findAccount(call.state, text(call.fields, "username"));
    if (!account)
        throw Refusal{UnknownUser, "nobody has this phone number or user name"};
    // Comes before the check of the proof, so a disabled account is reported as such even with a
    // wrong password.
    if (account->value("isDisabled", false))
        throw Refusal{DisabledUser, "this account is disabled"};
    // Either kind of proof is accepted, whichever field it came in. The MD5 is compared exactly,
    // so upper-case digits do not fit.
    if (proof == account->at("verificationCode") || proof == hex(md5(account->at("password"))))
        return *account;
    // An MD5 has 32 hexadecimal digits, so a proof of this length was meant as a password.
    // Anything else, such as "1234", is reported as a wrong code.
    if (proof.size() == 32)
        throw Refusal{WrongPassword, "the password is another one"};
    throw Refusal{WrongVerificationCode, "the verification code is another one"};
}

Json roleOf(const Json &account, const Json &organisation)
{
    Json rights = Json::array();
    for (const Json &right : account.at("rights"))
        rights.push_back({{"code", right}, {"status", 1}});
    return {
        {"id", roleIdOf(account)}, {"orgId", organisation.at("id")}, {"name", account.at("role")}, {"privs", rights}};
}

Json describe(const Json &organisation)
{
    return {{"id", organisation.at("id")}, {"orgName", organisation.at("name")}, {"type", 1}, {"status", 1}};
}

Json rootBranches(State &state)
{
    Json roots = Json::array();
    for (const Json &branch : state.organisation["branches"]) {
        // A branch is a root if it has no member "parent" at all; a "parent" of null would still
        // count as one.
        if (!branch.contains("parent"))
            roots.push_back({{"id", branch.at("id")}, {"name", branch.at("name")}});
    }
    return roots;
}

// The accounts under which an organisation's cameras are known to the device services.
Json virtualUsers(State &state)
{
    Json users = Json::array();
    // Not a mere reading of the state: each user's token comes from openForAccount(), so call this
    // once for a reply.
    for (const Json &user : state.organisation["virtualUsers"])
        users.push_back({{"id", user.at("id")},
                         {"username", user.at("username")},
                         {"uid", user.at("uid")},
                         {"did", user.at("did")},
                         {"productKey", productKey("accounts").key},
                         {"token", state.sessions.openForAccount(user.at("username")).token}});
    return users;
}

bool isWanted(const Call &call, const std::string &part)
{
    const auto found = call.fields.find(part);
    // A flag may be a JSON boolean in a body or the text "true" in a query. All other values, the
    // number 1 included, mean no.
    return found != call.fields.end() && (*found == true || *found == "true");
}

// By this computer's clock. The service's own is minutes ahead in tests, where a session may last only seconds.
std::string endOf(const Sessions::Session &session)
{
    // Carries the time that is left over to the other clock. If the service says 5,000,000 and the
    // session ends at 5,060,000, 60,000 ms are left; with the computer at 4,700,000, the answer is
    // 4,760,000.
    return std::to_string(session.end - now() + computerTime());
}

// Builds the reply for both a new and an existing session, so the two look alike. The optional
// parts appear on request, and "returnVirtualUser" has an effect just together with "returnOrg",
// as the users are placed inside "org".
Json sessionData(Call &call, const Json &account, const Sessions::Session &session)
{
    const Json &organisation = call.state.organisation["organisation"];
    Json data;
    data["user"] = {{"id", account.at("id")},
                    {"name", account.at("name")},
                    {"username", userName(account)},
                    {"phone", account.at("phone")},
                    {"status", 1},
                    {"token", session.token},
                    {"tokenExpireTime", endOf(session)},
                    {"clientName", account.value("clientName", "")},
                    {"role", roleOf(account, organisation)}};
    data["user"] = withGaps(data["user"], account.at("id"), {"name", "clientName", "status"});
    if (isWanted(call, "returnOrg")) {
        data["org"] = describe(organisation);
        if (isWanted(call, "returnVirtualUser"))
            data["org"]["virtualUserVOList"] = virtualUsers(call.state);
    }
    if (isWanted(call, "returnRootBranches"))
        data["rootBranches"] = rootBranches(call.state);
    return data;
}

std::string proofIn(const Json &fields)
{
    const std::string code = optionalText(fields, "verifyCode");
    // A code takes precedence if both are sent. "pwd" is required when there is none.
    return code.empty() ? text(fields, "pwd") : code;
}

Reply organisationsOfUser(Call &call)
{
    checkProductKey(call);
    // Called for its refusals: there is one organisation, so the answer is the same for every user
    // who passes.
    accountOf(call, proofIn(call.fields));
    return answer(200, Json::array({describe(call.state.organisation["organisation"])}));
}

Reply openSession(Call &call)
{
    checkProductKey(call);
    const Json &account = accountOf(call, proofIn(call.fields));
    if (text(call.fields, "orgName") != call.state.organisation["organisation"].at("name"))
        throw Refusal{UnknownOrganisation, "\"orgName\" is not the name of the user's organisation"};
    // Without "clientInfo", an empty object takes its place, so the request is refused for the
    // first missing member.
    for (const char *member : {"clientType", "clientVersion", "systemVersion"})
        text(call.fields.value("clientInfo", Json::object()), member);
    if (call.request.header("flowInfo").empty())
        throw Refusal{InvalidParameter, "the header \"flowInfo\" is missing"};
    // The session is opened after all the checks, so a refused sign-in leaves none behind.
    return answer(200, sessionData(call, account, call.state.sessions.openForAccount(account.at("phone"))));
}

Reply describeSession(Call &call)
{
    // Needs signedIn to have run, since the account and the session of the header's token are used
    // without another test.
    Json data = sessionData(call, *call.account, *call.state.sessions.find(call.request.header("token")));
    if (data.contains("org") && data["org"].contains("virtualUserVOList")) {
        // The order is not that of the sign-in, so the first account may be another one.
        const std::string name = "wren-willow-archive";
        // Applies if the client has asked for the virtual users. The extra entry goes to the front
        // and has no "uid", "did" or "productKey", unlike those from virtualUsers().
        Json &users = data["org"]["virtualUserVOList"];
        users.insert(users.begin(),
                     {{"id", 7002}, {"username", name}, {"token", call.state.sessions.openForAccount(name).token}});
    }
    return answer(200, data);
}

// The strictest that a service can do: the former token ends at once, even for requests that are on their way with it.
Reply renewSession(Call &call)
{
    const std::string former = call.request.header("token");
    const Sessions::Session session = call.state.sessions.openForAccount(call.account->at("phone"));
    call.state.sessions.close(former);
    // If the window's own session was renewed, the account must follow, or the next sign-in would
    // announce the end of a token that is already closed. Renewing another session of the account
    // leaves "windowToken" alone.
    if (call.account->value("windowToken", "") == former)
        (*call.account)["windowToken"] = session.token;
    return answer(200, {{"token", session.token}, {"expireTime", endOf(session)}});
}

Reply closeSession(Call &call)
{
    call.state.sessions.close(call.request.header("token"));
    return answer(200);
}

// Nothing is sent: each account has one code that always holds.
Reply sendVerificationCode(Call &call)
{
    if (!call.state.organisation.find("accounts", "phone", text(call.fields, "phone")))
        throw Refusal{UnknownUser, "nobody has this phone number"};
    return answer(0);
}

Reply checkVerificationCode(Call &call)
{
    const Json *account = call.state.organisation.find("accounts", "phone", text(call.fields, "phone"));
    // An unknown phone number gets the same refusal as a wrong code, unlike in
    // sendVerificationCode.
    if (!account || account->at("verificationCode") != text(call.fields, "code"))
        throw Refusal{WrongVerificationCode, "the verification code is another one"};
    return answer(0);
}

// The user name is sent a second time, encrypted with a random key, which is encrypted with the sign-in public key.
void checkEncryptedName(const Call &call)
{
    // The header holds the random key in Base64, encrypted for the private key in this file. It
    // must come out as 16 characters, the length of an AES-128 key.
    const std::string key =
        decryptRsa(fromBase64(call.request.header("Security-Key")), call.state.folder + "/login-key.pem");
    if (key.size() != 16)
        throw Refusal{InvalidParameter, "the header \"Security-Key\" holds no key of 16 characters"};
    const std::string name =
        decryptAes(fromBase64(text(call.fields, "username_enc")), key, deployment::text("ciphers.requestIv"));
    // Fits if the client has used both the right public key and the right initialisation vector.
    if (name != text(call.fields, "username"))
        throw Refusal{InvalidParameter, "\"username_enc\" is not the encrypted \"username\""};
}

// The store service's client signs in on the same path as the sign-in window. It has no headers, but signs the form.
bool isFromStore(const Call &call)
{
    // The missing signature header is the sole mark of the store's client. The signature check,
    // the fields that are read and the handling of the window's session all depend on this one
    // test, so they agree for a request.
    return call.request.header("Accept-Sign").empty();
}

void signedFormOrHeaders(Call &call)
{
    isFromStore(call) ? signedForm(call) : signedByClient(call);
}

// A sign-in in the client's window kicks out the account's previous one.
std::string openWindowSession(Call &call, const std::string &phone)
{
    const std::string token = call.state.sessions.openForAccount(phone).token;
    // The store's client leaves before "windowToken" is touched, so its sign-ins neither kick out
    // the window nor are announced to it.
    if (isFromStore(call))
        return token;
    Json &account = call.state.organisation.at("accounts", "phone", phone);
    // Must come before the assignment below, because the message names the token that is being
    // replaced. The first sign-in has nobody to notify.
    if (account.contains("windowToken"))
        call.state.push(phone, {{"code", "K1"}, {"tokens", account["windowToken"]}});
    return account["windowToken"] = token;
}

Reply signIn(Call &call)
{
    // The store's form has no headers, so there is neither a product key to compare nor a key to
    // decrypt the name with.
    if (!isFromStore(call)) {
        checkProductKey(call);
        checkEncryptedName(call);
    }
    // The two clients send their proof under different names; accountOf() treats both alike.
    const Json &account = accountOf(call, text(call.fields, isFromStore(call) ? "password" : "verify_code"));
    const ProductKey product = productKey("accounts");
    // The client has sent both parts and can build the same key to decrypt "secert". A timestamp
    // "1000" and the name "user-7" give "1000user-7".
    const std::string secretKey = text(call.fields, "timestamp") + text(call.fields, "username");
    // The first root branch stands for the only store, so at least one branch must have no parent.
    const Json root = call.state.organisation.at("branches", "id", rootBranches(call.state).at(0).at("id"));
    const Json storeTree = {{"storeId", root.at("id")},
                            {"storeName", root.at("name")},
                            {"longitude", root.at("longitude")},
                            {"latitude", root.at("latitude")}};
    Json stores = Json::array();
    // Changes copies, not the state. The ids become text here, whereas the REST replies keep them
    // as numbers, and every virtual user is assigned to the same store.
    for (Json &user : virtualUsers(call.state)) {
        user["id"] = std::to_string(user["id"].get<int>());
        user["uid"] = std::to_string(user["uid"].get<int>());
        user["storeId"] = root.at("id");
        stores.push_back({{"virtualUser", user}, {"storeTree", storeTree}});
    }
    // The window's session is opened while this reply is put together, after the checks above, so
    // a refused sign-in kicks nobody out.
    return answer(0, {{"id", std::to_string(account.at("id").get<int>())},
                      {"name", account.at("name")},
                      {"username", userName(account)},
                      {"phone", account.at("phone")},
                      {"token", openWindowSession(call, account.at("phone"))},
                      {"productKey", product.key},
                      {"secert", toBase64(encryptAes(product.secret, secretKey, deployment::text("ciphers.aesIv")))},
                      {"storeVirUsrList", stores}});
}

// The token stays valid until its time is over, as the form does not hold it.
Reply signOutOfStore(Call &call)
{
    // Proves who the user is with the same credentials as the sign-in, and changes nothing.
    accountOf(call, text(call.fields, "password"));
    return answer(0);
}

// The name is kept with the account, not with the session, so sessionData() reports it for later
// sessions, too.
Reply nameClient(Call &call)
{
    (*call.account)["clientName"] = text(call.fields, "clientName");
    return answer(200);
}

Reply organisationKey(Call &call)
{
    // The key file holds the private key; the public half is what goes out.
    return answer(0, {{"dataKey", publicHalf(call.state.folder + "/organisation-key.pem")}});
}

Reply describeOrganisation(Call &call)
{
    const Json &organisation = call.state.organisation["organisation"];
    // The id is a number in the state but text in the path, so they are compared as text.
    if (std::to_string(organisation.at("id").get<int>()) != text(call.fields, "id"))
        throw Refusal{UnknownOrganisation, "there is no organisation with this id"};
    return answer(200, describe(organisation));
}

} // namespace

void addOrganisationLogin(Paths &paths)
{
    // The sign-in of the REST clients.
    paths.add("POST", "ms/v1/users/sessions/pre", signedByClient, organisationsOfUser);
    paths.add("POST", "api/v1/users/sessions", signedByClient, openSession);
    paths.add("GET", "api/v1/users/sessions", signedIn, describeSession);
    paths.add("PUT", "api/v1/users/sessions", signedIn, renewSession);
    paths.add("DELETE", "api/v1/users/sessions", signedIn, closeSession);
    paths.add("PUT", "api/v1/users/clients/info", signedIn, nameClient);

    // The sign-in of the sign-in window.
    paths.add("POST", "ms/v1/verifycodes", signedByClient, sendVerificationCode);
    paths.add("POST", "ms/v1/verifycodes/exists", signedByClient, checkVerificationCode);
    paths.add("POST", "app/v1/user/login", signedFormOrHeaders, signIn);
    paths.add("POST", "app/v1/user/logout", signedForm, signOutOfStore);

    // "config" would also fit the pattern "{id}" of the next path, which is registered after it.
    paths.add("GET", "api/v1/orgs/config", signedIn, organisationKey);
    paths.add("GET", "api/v1/orgs/{id}", signedIn, describeOrganisation);
}

} // namespace testbed
