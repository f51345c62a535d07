#pragma once

#include "Call.h"

// The checks that a request must pass before its handler runs. Each throws a Refusal.
namespace testbed {

void openToAll(Call &call);

// The headers Accept-AccessKey, Accept-Time and Accept-Sign: sent by a client that knows a secret of this service.
void signedByClient(Call &call);

// The same, and the header "token" of a signed-in user.
void signedIn(Call &call);

// The same headers, and the token of a signed-in user, in "userToken".
void signedForUser(Call &call);

void checkUserToken(const Call &call, const std::string &token);

// A form whose last parameter is an MD5 signature: "signature" or, in the store's forms, "sig".
void signedForm(Call &call);

// The same, from a signed-in user: with the "token" and, where the client sends it, the user id as "uid".
void signedFormOfUser(Call &call);

// The video platform's requests: the headers that name the client, and an MD5 signature in "sign".
void signedForPlatform(Call &call);

// The same, and the header "AuthorizationToken" of somebody whom the platform knows.
void signedInAtPlatform(Call &call);

// The same, and the header "AuthorizationJwtoken" that was given out for the camera.
void signedForDevice(Call &call);

// A URL for players, which send no headers: it carries the token too.
void signedAddress(Call &call);

// A product key of the deployment with the secret that signs for it: "start", "services" or "accounts".
struct ProductKey
{
    std::string key;
    std::string secret;
};
ProductKey productKey(const std::string &purpose);

} // namespace testbed
