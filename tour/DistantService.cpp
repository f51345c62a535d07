// What an operator waits for when the service is far away. Counts connections and requests, not seconds, so that it
// doesn't depend on the machine; the benchmark Distance measures the time.

#include "support/DeviceTree.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <pages/faces/records/FaceTableModel.h>
#include <restmgr/faces/JxSuspectAlertModel.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QTreeView>

#include <set>

namespace {

using tour::User;

const char tree[] = "treeView_SelectOrg";
const char largeBranch[] = "1000012"; // the first one that the service generates
constexpr int largeBranchSize = 500, camerasPerPage = 20;

int rowCountOf(const char *branch)
{
    const QAbstractItemModel *const model = g_pMainWindow->findChild<QTreeView *>(tree)->model();
    return model->rowCount(tour::findRow(model, branch));
}

bool isPlaying()
{
    const VideoManager *const manager = VideoManager::Instance();
    return manager->getVideoCtrlAdapter(0)->playState(VIDEO_MODE_LIVE).controls.playStatus == PLAY_STATUS_PLAYING;
}

// What the client sends from now on, apart from the regular checks of its connection.
class Traffic
{
public:
    void expectAtMost(int count) const
    {
        const std::vector<testbed::Request> sent = requestsSince();
        EXPECT_LE(int(sent.size()), count) << listOf(sent);
    }

    // Of the organisation service. On a busy machine, a request may be repeated that is late.
    void expectHardlyAnyQuestionTwice() const
    {
        std::multiset<std::string> questions;
        for (const testbed::Request &request : requestsSince()) {
            if (request.path.compare(0, 7, "api/v1/") == 0)
                questions.insert(request.path + '?' + request.query + ' ' + request.body);
        }
        const std::set<std::string> distinct(questions.begin(), questions.end());
        EXPECT_LE(questions.size(), distinct.size() + 5) << listOf(requestsSince());
    }

private:
    static std::vector<testbed::Request> all()
    {
        std::vector<testbed::Request> requests = tour::service().requests("*");
        const auto isCheck = [](const testbed::Request &request) {
            return request.path == "pavro/service/support/getUtcTime";
        };
        requests.erase(std::remove_if(requests.begin(), requests.end(), isCheck), requests.end());
        return requests;
    }

    std::vector<testbed::Request> requestsSince() const
    {
        const std::vector<testbed::Request> requests = all();
        return {requests.begin() + m_requests, requests.end()};
    }

    static std::string listOf(const std::vector<testbed::Request> &requests)
    {
        std::string list;
        for (const testbed::Request &request : requests)
            list += request.method + ' ' + request.path + '\n';
        return list;
    }

    const int m_requests = int(all().size());
};

void useClient(User &user)
{
    user.waitUntil("the service is found", [] { return QvCore::Instance()->CheckNetworkConnected() != 0; });
    tour::signIn(user);

    user.step("a large branch fills page by page");
    const int connections = tour::service().connections().opened;
    const Traffic branch;
    user.click(tour::row(user, tree, largeBranch));
    user.waitUntil("its first cameras are shown", [] { return rowCountOf(largeBranch) >= camerasPerPage; });

    user.step("the branch is complete");
    tour::waitLong(
        user, "all cameras are shown", [] { return rowCountOf(largeBranch) == largeBranchSize; }, 60);
    branch.expectHardlyAnyQuestionTwice();
    branch.expectAtMost(120); // 26 pages, and the states of 50 cameras at a time: about 55

    user.step("a camera plays");
    const Traffic live;
    user.doubleClick(tour::row(user, tree, "WW91000042"));
    user.waitUntil("it plays", isPlaying);
    live.expectAtMost(25); // about 9

    user.step("the face records are shown");
    const Traffic faces;
    user.click("m_pBtnFaceLib");
    user.click("pBtn_Record");
    tour::waitLong(user, "all portraits are shown", [] {
        const auto *const records = g_pMainWindow->findChild<FaceTableModel *>();
        for (int row = 0; row < records->rowCount(); ++row) {
            if (FaceTableModel::recordAt(records->index(row, 0))->picture.isNull())
                return false;
        }
        return records->rowCount() > 0;
    });
    faces.expectAtMost(90); // about 48, of which 33 are pictures
    EXPECT_LE(tour::service().connections().opened - connections, 50) << "there are about 10 for 110 requests";
}

void prepare()
{
    tour::service().generate(1, largeBranchSize);
    tour::service().setDistance(std::chrono::milliseconds(100));
}

} // namespace

static const tour::TestCase distantService("DistantService", useClient, prepare);
