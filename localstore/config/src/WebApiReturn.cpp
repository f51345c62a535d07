#include <Brannock/WebApiReturn.h>

#include <list>

namespace {

struct Watcher
{
    WebApiReturnCallBack callBack;
    void *user;
};

// A list, so that a watcher may install another one while it is called.
std::list<Watcher> &watchers()
{
    static std::list<Watcher> all;
    return all;
}

} // namespace

void InstallCheckWebApiReturnCallBack(WebApiReturnCallBack callBack, void *user)
{
    watchers().push_back({callBack, user});
}

void CheckWebApiReturn(std::int32_t code)
{
    for (const Watcher &watcher : watchers())
        watcher.callBack(code, watcher.user);
}
