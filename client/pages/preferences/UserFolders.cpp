/*
 * Finds the folders by falling back field by field: the user's row in the database, then the
 * machine's row, then the local settings. save() stores the user's row and calls apply(), which
 * copies the folders to the settings, having first kept the former ones in the machine's row.
 */
#include "pages/preferences/UserFolders.h"

#include "core/QvDataCore.h"

#include <Brannock/QvLocalConfig.h>
#include <Pennock/Pennock.h>

namespace {

// This row keeps what the local settings held before the first user's choice replaced it.
constexpr char machineRow[] = "default";

// Each path falls back alone: a row with only a capture folder yields that one and the fallback's
// record folder.
UserFolders readRow(const QString &userId, const UserFolders &fallback)
{
    UserFolders row;
    Pennock::Instance()->QueryScreenshotPathStatus(row.capture, row.record, userId);
    return {row.capture.isEmpty() ? fallback.capture : row.capture,
            row.record.isEmpty() ? fallback.record : row.record};
}

UserFolders foldersInUse()
{
    const QvLocalConfig *settings = localConfigInstance();
    return {QString::fromStdString(settings->GetCapturePath()), QString::fromStdString(settings->GetRecordPath())};
}

} // namespace

UserFolders UserFolders::load()
{
    return readRow(QvDataCore::Instance()->getUserId(), readRow(machineRow, foldersInUse()));
}

void UserFolders::save() const
{
    Pennock::Instance()->UpdateScreenshotPathStatus(capture, record, QvDataCore::Instance()->getUserId());
    apply();
}

void UserFolders::apply() const
{
    const UserFolders previous = foldersInUse();
    if (previous.capture == capture && previous.record == record)
        return;
    // Must precede the setters below. A machine row that is already filled wins over the settings,
    // so a second user's choice does not replace it with the first user's folders.
    const UserFolders machine = readRow(machineRow, previous);
    Pennock::Instance()->UpdateScreenshotPathStatus(machine.capture, machine.record, machineRow);

    QvLocalConfig *settings = localConfigInstance();
    settings->SetCapturePath(capture.toStdString());
    settings->SetRecordPath(record.toStdString());
    settings->SaveJsonFile();
}
