#include <Brannock/WebApiReturn.h>

#include <gmock/gmock.h>

#include <vector>

namespace {

std::vector<std::int32_t> heard;

std::uint16_t listen(std::int32_t code, void *user)
{
    heard.push_back(code + *static_cast<int *>(user));
    return 1;
}

} // namespace

TEST(WebApiReturn, CallsEveryWatcherInTurn)
{
    CheckWebApiReturn(-1);
    int first = 100, second = 200;
    InstallCheckWebApiReturnCallBack(listen, &first);
    InstallCheckWebApiReturnCallBack(listen, &second);
    CheckWebApiReturn(-7);
    EXPECT_THAT(heard, testing::ElementsAre(93, 193));
}
