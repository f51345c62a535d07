#include "Cameras.h"

namespace testbed {

void checkUserToken(const Call &call, const std::string &token)
{
    if (call.isTokenForgotten || !call.state.sessions.find(token))
        throw Refusal{SessionEnded, "the user's token names no session"};
}

Json &cameraNamedIn(Call &call, const std::string &member)
{
    checkUserToken(call, text(call.fields, "token"));
    Json *camera = call.state.organisation.find("cameras", "serial", text(call.fields, member));
    if (!camera)
        throw Refusal{InvalidParameter, "\"" + member + "\" names no camera"};
    return *camera;
}

Json settingsOf(State &state, const Json &camera)
{
    Json settings = state.organisation["cameraSettings"];
    settings["title"] = camera.at("name");
    settings.update(camera.value("settings", Json::object()));
    return settings;
}

Json attributesOf(State &state, const Json &camera)
{
    Json attributes = state.organisation["cameraAttributes"];
    attributes["2066"] = {{"title", camera.at("name")}};
    attributes.update(camera.value("attributes", Json::object()));
    return attributes;
}

} // namespace testbed
