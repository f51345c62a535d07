/*
 * Lets the user choose a period and a folder, checks them and starts a download of the played
 * device's recording. setStartDateTime fixes the device and the clock, and fills both time fields.
 * The fields hold bare clock readings; timeIn turns them back into instants with the help of the
 * "shownTime" property, which keeps the time and zone each field was last filled with. Every check
 * and the download itself use timeIn, never the value of a field directly.
 */
#include "WgtVideoDownload.h"

#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "widgets/FormParts.h"
#include "widgets/pickers/FilePickers.h"

#include <QDateTimeEdit>
#include <QDir>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>

namespace {

constexpr int defaultSeconds = 5 * 60;
constexpr int maxHours = 4;

} // namespace

WgtVideoDownload::WgtVideoDownload(QWidget *parent)
    : DialogPanel(tr("Download recording"), tr("Download"), parent)
    , m_start(form::named<QDateTimeEdit>("edit_Start"))
    , m_end(form::named<QDateTimeEdit>("edit_End"))
    , m_folder(form::named<QLineEdit>("edit_Folder"))
    , m_hint(form::named<QLabel>("lab_Hint"))
{
    setFixedSize(520, 286);
    auto *browse = form::named<QPushButton>("pBtn_Browse", tr("Browse…"));
    // As an auto-default button it could take the Enter key from the dialog's own button.
    browse->setAutoDefault(false);
    connect(browse, &QPushButton::clicked, this, &WgtVideoDownload::chooseFolder);
    for (QDateTimeEdit *field : {m_start, m_end}) {
        // The fields hold the device's clock readings; UTC keeps local daylight saving out of them.
        field->setTimeSpec(Qt::UTC);
        field->setDisplayFormat("yyyy-MM-dd HH:mm:ss");
        connect(field, &QDateTimeEdit::dateTimeChanged, this, [this] {
            showZone();
            showError({});
        });
    }
    for (QWidget *field : std::initializer_list<QWidget *>{m_start, m_end, m_folder, browse})
        field->setFixedHeight(32);

    auto *folder = form::row(nullptr, 8);
    folder->addWidget(m_folder, 1);
    folder->addWidget(browse);
    auto *fields = new QGridLayout;
    fields->setHorizontalSpacing(16);
    fields->setVerticalSpacing(12);
    fields->addWidget(new QLabel(tr("Start time")), 0, 0);
    fields->addWidget(m_start, 0, 1);
    fields->addWidget(new QLabel(tr("End time")), 1, 0);
    fields->addWidget(m_end, 1, 1);
    fields->addWidget(new QLabel(tr("Save to")), 2, 0);
    fields->addLayout(folder, 2, 1);
    fields->addWidget(m_hint, 3, 1);
    body()->addLayout(fields);
    setStartDateTime({});
}

void WgtVideoDownload::setStartDateTime(const QDateTime &start)
{
    const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(0);
    // An empty id, from a missing adapter or an idle playback, makes confirm refuse.
    m_deviceId = adapter ? adapter->getDeviceId(VIDEO_MODE_PLAYBACK) : QString();
    QDateTime shown = start.isValid() ? start : QDateTime::currentDateTime();
    const bool isKnown = start.isValid() && start.toMSecsSinceEpoch() >= 0;
    // Without a usable start the period begins ten minutes ago: opened at 12:00 it runs from 11:50
    // to 11:55. A start at 11:58 would end at 12:00, since the end is cut off at the present.
    const qint64 seconds = isKnown ? start.toSecsSinceEpoch() : QDateTime::currentSecsSinceEpoch() - 10 * 60;
    const qint64 endSeconds = std::min(seconds + defaultSeconds, QDateTime::currentSecsSinceEpoch());
    for (const auto &[field, time] : {std::pair(m_start, seconds), {m_end, endSeconds}}) {
        // This changes the instant and keeps the zone, so both fields show the clock of `start`,
        // or the local one if there is no valid start.
        shown.setSecsSinceEpoch(time);
        // The property must be set before the field, whose change signal calls showZone and
        // through it timeIn.
        field->setProperty("shownTime", shown);
        field->setDateTime({shown.date(), shown.time(), Qt::UTC});
    }
    showZone();
    m_folder->setText(recordFolder());
    showError({});
}

QDateTime WgtVideoDownload::timeIn(const QDateTimeEdit *field) const
{
    // An hour that comes twice, as summer time ends, has the same readings both times: the nearer one is meant.
    const QDateTime shown = field->property("shownTime").toDateTime();
    // Adds the difference of the readings to the known instant: from 12:00 to 14:30 is 9000
    // seconds. If the clock jumps from 2:00 to 3:00 in between, 1:30 plus two hours reads 4:30
    // instead of 3:30; the comparison below notices this, and the reading is then set directly.
    QDateTime time = shown.addSecs(QDateTime(shown.date(), shown.time(), Qt::UTC).secsTo(field->dateTime()));
    if (time.date() == field->date() && time.time() == field->time())
        return time;
    time.setDate(field->date());
    time.setTime(field->time());
    time.setMSecsSinceEpoch(time.toMSecsSinceEpoch()); // valid also in the hour that is left out as summer time begins
    return time;
}

void WgtVideoDownload::showZone()
{
    const QString zone = foreignZoneOf(timeIn(m_start));
    m_hint->setText(tr("Up to %1 hours, in the time zone of the device").arg(maxHours) +
                    (zone.isEmpty() ? zone : " (" + zone + ')'));
}

void WgtVideoDownload::chooseFolder()
{
    // The dialog may be destroyed while the folder picker is open, so the field is looked at again
    // afterwards. An empty result leaves the old folder in place.
    const QPointer<QLineEdit> field = m_folder;
    const QString folder = pickFolder(this, tr("Save to"), m_folder->text());
    if (field && !folder.isEmpty())
        field->setText(folder);
}

// Returns an empty text if all is well. The folder comes last because checking it also creates it,
// which should not happen for a period that is refused anyway.
QString WgtVideoDownload::findMistake() const
{
    const qint64 seconds = timeIn(m_start).secsTo(timeIn(m_end));
    if (seconds <= 0)
        return tr("The start must be before the end");
    // Exactly 4 hours, 14400 seconds, is still accepted.
    if (seconds > maxHours * 3600)
        return tr("The period must not exceed %1 hours").arg(maxHours);
    // QDateTime compares instants, so the device's zone and the local one may differ.
    if (timeIn(m_end) > QDateTime::currentDateTime())
        return tr("The end must not be in the future");
    const QString folder = m_folder->text().trimmed();
    if (!QDir::isAbsolutePath(folder) || !QDir().mkpath(folder) || !QFileInfo(folder).isWritable())
        return tr("Files cannot be saved to this folder");
    return {};
}

void WgtVideoDownload::confirm()
{
    const QString mistake = m_deviceId.isEmpty() ? tr("No device is being played back") : findMistake();
    if (!mistake.isEmpty())
        return showError(mistake);

    // The id is set only if this adapter existed, and an empty id has been refused above. The
    // dialog stays open after a mistake and closes once the download has been started.
    const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(0);
    adapter->startDownload(timeIn(m_start).toMSecsSinceEpoch(), timeIn(m_end).toMSecsSinceEpoch(),
                           m_folder->text().trimmed(), m_deviceId);
    emit signalClose();
}
