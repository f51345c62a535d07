#include "WindowTest.h"

// The window shows one camera after another. Whichever response is slow or fails, pressing every save button without
// touching anything else must leave all cameras as they were.

namespace {

struct Step
{
    std::string name;
    int family;
    const char *path;
    int request; // which of the requests to that path is disturbed, from 1
};

void PrintTo(const Step &step, std::ostream *stream)
{
    *stream << step.name;
}

class CameraChange : public WindowTest, public testing::WithParamInterface<Step>
{
protected:
    CameraChange()
    {
        seed(a, 1);
        seed(b, 2);
        m_before = allCameras();
    }

    // Every value differs between the two cameras, and from the pages' initial one.
    void seed(const QString &id, int n)
    {
        const auto fill = [&](QString text) {
            text.replace("ZONES",
                         R"([{"areaId":0,"point":[{"pointId":0,"x":#000,"y":1000},{"pointId":1,"x":5000,"y":1000},
                                       {"pointId":2,"x":5000,"y":5000},{"pointId":3,"x":#000,"y":5000}]}])");
            text.replace("YES", n == 1 ? "true" : "false").replace("NO", n == 1 ? "false" : "true");
            return text.replace('#', QString::number(n))
                .replace("VOICE", QString::fromStdString(service.url()) + "/voices?voiceId=1");
        };
        change(id, fill(R"({"labels":[4],"kitchen":{"on":true,"clothes_on":YES,"cap_on":NO,"mask_on":YES,"smoke":NO,
            "phone":YES,"bin_open":NO,"black":YES,"white":NO,"gray":false,"red":false,"orange":false,"yellow":false,
            "green":false,"dark_blue":false,"light_blue":false,"purple":false,"pink":false,"brown":true,
            "alarm_zone":ZONES}})"));
        if (GetParam().family == DEVICE_FACTORY_JX) {
            change(id, JsonObjectToString({{"abilities", stored(jx)["abilities"]}}, QJsonDocument::Compact));
            storeChannel(id, fill(R"(
                "osd_text":[{"text":"left#","pos":{"x":300,"y":9500},"on":true},
                            {"text":"right#","pos":{"x":9080,"y":9500},"on":true}],
                "alarms":{"alertarea":{"on":true,"zone":ZONES,
                    "alerttime":{"on":true,"starttime":"0#:00:00","endtime":"1#:00:00","repeat":["Tue"]},
                    "linkage_strategy":{"light":{"on":true,"mode":1,"dur":#0},
                                        "speech":{"on":true,"vol":#5,"repeat":#,"url":"VOICE"}}}},
                "AI":{"kitchen_detection":{"on":true,"mask_on":YES,"cap_on":NO,"clothes_on":NO,"clothes_color":"red",
                                           "alarm_sensitivity":#0,"alarm_zone":ZONES},
                      "nonmotorvehicle_detection":{"on":true,"detect_mode_list":"electromobile",
                                                   "alarm_sensitivity":#3,"alarm_zone":ZONES}})"));
            return;
        }
        change(id, fill(R"({"attributes":{"1037":{"value":#5},"1057":{"value":1},"1067":{"status":1},
            "1084":{"value":#},"1085":{"value":#7},"1088":{"value":#3},"1091":{"value":1},
            "1060":{"regionList":[{"x":"#000","y":"1000","id":"0"},{"x":"5000","y":"1000","id":"1"},
                                  {"x":"5000","y":"5000","id":"2"},{"x":"#000","y":"5000","id":"3"}]},
            "1068":{"detectList":[{"region":[{"p":[#000,1000]},{"p":[5000,1000]},{"p":[5000,5000]},{"p":[#000,5000]}]}]},
            "995":{"sch":[{"act":[{"tp":4,"cnt":#,"url":"VOICE"},{"tp":2,"tm":#0,"md":1},{"tp":3,"tm":10}],
                           "start":160000#000,"end":160001#000,"sta":1,"rpt":2,"wk":#,"tri":2048}]}}})"));
        data->setOsdTextMap({{OSD_LEFT_BOTTOM, {{fill("left#")}}},
                             {OSD_RIGHT_BOTTOM, {{fill("right#")}}},
                             {OSD_POSITIONED, {{fill("#layer"), 1000 * n, 5000}}}});
        EXPECT_TRUE(core->changeOSDTextInfo(id.toStdString(), device(id)->getToken().toStdString()));
    }

    // Returns how many buttons could be pressed.
    int saveEverything()
    {
        int presses = 0;
        for (const int index : offeredPages()) {
            const QWidget &page = pick(index);
            for (const char *name :
                 {"pBtn_ChangeName", "pBtn_ChangeName", "pBtn_EditRight", "pBtn_Confirm", "m_pBtnSave",
                  "m_pBtnSaveArea", "m_pBtnTimeSettingSave", "m_pBtnAlarmSettingSave"}) {
                auto *const button = page.findChild<QAbstractButton *>(name);
                if (button && button->isEnabled() && page.isVisible()) {
                    button->click();
                    ++presses;
                }
            }
        }
        finishRequests();
        return presses;
    }

    // Returns the number of requests to the step's path at which the disturbed one has arrived.
    int disturb(const Fault &fault)
    {
        const Step &step = GetParam();
        if (step.request > 1)
            service.addFault(step.path, {Fault::Slow, 0, step.request - 1});
        service.addFault(step.path, fault);
        return requestCount(step.path) + step.request;
    }

    void expectNothingChanged()
    {
        const QJsonArray after = allCameras();
        ASSERT_EQ(after.size(), m_before.size());
        for (int i = 0; i < after.size(); ++i)
            ASSERT_EQ(after.at(i), m_before.at(i));
    }

    const QString a = GetParam().family == DEVICE_FACTORY_JX ? otherJx : otherOwn;
    const QString b = GetParam().family == DEVICE_FACTORY_JX ? jx : own;

private:
    QJsonArray allCameras() const { return json(service.storedCameras().c_str()).toArray(); }

    QJsonArray m_before;
};

TEST_P(CameraChange, FailureWhileTheSecondCameraIsShownChangesNothing)
{
    for (const Fault &fault : {Fault{Fault::Code, 500}, Fault{Fault::NotJson}}) {
        SCOPED_TRACE(testing::Message() << "fault " << fault.kind);
        open(a);
        for (const int page : offeredPages())
            pick(page);
        const int arrival = disturb(fault);
        open(b);
        saveEverything();
        ASSERT_GE(requestCount(GetParam().path), arrival);
        ASSERT_NO_FATAL_FAILURE(expectNothingChanged());
    }
}

TEST_P(CameraChange, SecondCameraOpenedDuringASlowResponseChangesNothing)
{
    const int arrival = disturb({Fault::Slow, 300});
    bool hasSwitched = false;
    QTimer watch;
    watch.callOnTimeout([&] {
        if (requestCount(GetParam().path) < arrival)
            return;
        watch.stop();
        saveEverything(); // not all pages may have been loaded
        open(b);
        hasSwitched = true;
    });
    watch.start(1);
    open(a);
    if (!hasSwitched)
        saveEverything();
    ASSERT_TRUE(waitFor([&] { return hasSwitched; }));

    EXPECT_EQ(label(window, "lab_CameraName"), device(b)->getDeviceName());
    EXPECT_EQ(saveEverything(), 10) << "all pages of the second camera are usable";
    ASSERT_NO_FATAL_FAILURE(expectNothingChanged());
}

std::vector<Step> steps()
{
    const Step lastSteps[] = {
        {"OwnInfo", 0, "v1/sg/get/deviceInfo", 1},
        {"OwnOrders", 0, "ai/package/device/getOrderState", 1},
        {"OwnDeviceList", 0, "pavro/service/device/deviceListApp", 3},
        {"OwnCloudKitchen", 0, "ai/third/cloud/queryConfig", 1},
        {"OwnRename", 0, "v1/store/updateDeviceName", 1},
        {"OwnTextSave", 0, "osd/watermark/edit", 1},
        {"OwnAttributeSave", 0, "pavro/sig/profile/saveJsonSettings", 4},
        {"JxInfo", 3, "dcs/device/fullInfo", 1},
        {"JxAbilities", 3, "dcs/device/macCap", 1},
        {"JxCloudKitchen", 3, "ai/third/cloud/queryConfig", 1},
        {"JxDocument", 3, "dcs/device/getConfigInfo", 3},
        {"JxVoices", 3, "ai/app/voiceList", 1},
        {"JxSave", 3, "dcs/device/setConfig", 5},
    };
    std::vector<Step> all;
    for (const Step &last : lastSteps) {
        for (int request = 1; request <= last.request; ++request)
            all.push_back({last.name + std::to_string(request), last.family, last.path, request});
    }
    return all;
}

INSTANTIATE_TEST_SUITE_P(At, CameraChange, testing::ValuesIn(steps()), testing::PrintToStringParamName());

} // namespace
