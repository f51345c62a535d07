/*
 * Checks the JSON records of single settings by parsing a text and writing the record out again,
 * which shows both what was accepted and how it is written. A table of function pointers lets
 * records of different types share one loop. The second test parses several texts into the same
 * record to show what is kept between calls.
 */
#include "cloudapi/settings/ItemRecords.h"

#include <gtest/gtest.h>

namespace {

template <typename Record>
std::string rewritten(const std::string &text)
{
    return Record(text).ToText();
}

} // namespace

TEST(ItemRecords, TakeWhatFitsAndWriteAllTheyHave)
{
    const std::string spans = R"({"end":64800,"rpt":2,"sta":1,"start":28800,"wk":127},)"
                              R"({"end":9000000000,"rpt":0,"sta":0,"start":0,"wk":0})";
    // Values of the wrong type or size become 0: "3" is a string, 4294967296 needs 33 bits and 1.5
    // is no whole number, while 1.0 passes as 1. A schedule without "sch" loses "sta" and "tp" as
    // well, but an empty "sch" keeps them and is left out when written.
    const struct
    {
        std::string (*rewrite)(const std::string &);
        std::string text, result;
    } cases[] = {
        {rewritten<ValueAttr>, R"({"value" : 3, "new" : {}} // a comment)", R"({"value":3})"},
        {rewritten<ValueAttr>, R"({"value":"3"})", R"({"value":0})"},
        {rewritten<ValueAttr>, R"({"value":4294967296})", R"({"value":0})"},
        {rewritten<ValueAttr>, R"([{"value":3}])", R"({"value":0})"},
        {rewritten<ValueAttr>, std::string(2000, '['), R"({"value":0})"},
        {rewritten<StatusAttr>, R"({"status":1.0})", R"({"status":1})"},
        {rewritten<StatusAttr>, R"({"status":1.5})", R"({"status":0})"},
        {rewritten<TitleAttr>, R"({"title":"Gate"})", R"({"title":"Gate"})"},
        {rewritten<SsidAttr>, R"({"ssid":"a\"b"})", R"({"ssid":"a\"b"})"},
        {rewritten<TimeZoneAttr>, R"({"timezone":"UTC"})", R"({"dst":"","timezone":"UTC"})"},
        {rewritten<ScheduleAttr>, R"({"sta":1,"tp":2,"sch":[)" + spans + "]}",
         R"({"sch":[)" + spans + R"(],"sta":1,"tp":2})"},
        {rewritten<ScheduleAttr>, R"({"sta":1,"tp":2,"sch":[]})", R"({"sta":1,"tp":2})"},
        {rewritten<ScheduleAttr>, R"({"sta":1,"tp":2})", R"({"sta":0,"tp":0})"},
    };
    // ToText ends its text with a line break, which the table leaves out.
    for (const auto &c : cases)
        EXPECT_EQ(c.rewrite(c.text), c.result + "\n") << c.text.substr(0, 100);
}

TEST(ItemRecords, KeepWhatTheyHaveWhenATextIsNotJson)
{
    ScheduleAttr schedule(R"({"sta":1,"sch":[{"start":1}]})");
    EXPECT_EQ(schedule.Parse("abc"), -1);
    // Succeeds but changes nothing, because a schedule is only taken over when it has "sch"; sta
    // is still 1 below.
    EXPECT_EQ(schedule.Parse(R"({"sta":0})"), 0);
    EXPECT_EQ(schedule.Parse(R"({"sch":[{"start":2}]})"), 0) << "adds to the spans";
    EXPECT_EQ(schedule.sta, 1);
    ASSERT_EQ(schedule.sch.size(), 2u);
    EXPECT_EQ(schedule.sch[1].start, 2);
}
