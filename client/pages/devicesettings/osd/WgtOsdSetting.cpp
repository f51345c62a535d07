#include "pages/devicesettings/osd/WgtOsdSetting.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/devices/SettingsSaves.h"
#include "pages/devicesettings/osd/WgtCameraInfoEditAlert.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <QHeaderView>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QStackedWidget>
#include <QTableWidget>

#include <utility>

using form::named;

namespace {

enum Column { LocationColumn, ContentColumn, OperationColumn };
constexpr int maxLines = 5;

QTableWidgetItem *cell(const QString &text)
{
    auto *const item = new QTableWidgetItem(text);
    item->setForeground(Qt::black);
    item->setTextAlignment(Qt::AlignCenter);
    item->setFlags(Qt::ItemIsEnabled);
    return item;
}

// The lines of a block that has been edited. They get new places, but keep what else the camera has stored with them.
std::vector<OsdTextItem> editedBlock(const std::vector<OsdTextItem> &former, const QStringList &lines)
{
    QStringList formerLines;
    for (const OsdTextItem &line : former)
        formerLines << line.text;
    if (lines == formerLines)
        return former;

    std::vector<OsdTextItem> block;
    for (int i = 0; i < lines.size(); ++i) {
        const int unchanged = formerLines.indexOf(lines[i]);
        const bool isCorrected = i < formerLines.size() && !lines.contains(formerLines[i]);
        block.push_back(unchanged >= 0 ? former[unchanged] : isCorrected ? former[i] : OsdTextItem());
        block.back().text = lines[i];
        block.back().stored.remove("pos");
    }
    return block;
}

} // namespace

WgtOsdSetting::WgtOsdSetting(QWidget *parent)
    : QFrame(parent)
    , m_pages(named<QStackedWidget>("stackedWidget"))
    , m_editor(named<WgtCameraInfoEditAlert>("frame"))
    , m_table(named<QTableWidget>("tableWidget", 2, 3))
{
    auto *const editorPage = named<QWidget>("page");
    form::column(editorPage, 0, {9, 9, 9, 50})->addWidget(m_editor, 0, Qt::AlignHCenter);

    auto *const tablePage = named<QWidget>("page_2");
    auto *const title = named<QLabel>("label", tr("Video Show Info"));
    title->setStyleSheet("font-size: 14px; font-weight: 600; color: #36414c;");
    QVBoxLayout *const column = form::column(tablePage, 12, {0, 14, 0, 30});
    column->addWidget(title);
    column->addWidget(m_table);
    setUpTable();

    m_pages->addWidget(editorPage);
    m_pages->addWidget(tablePage);
    form::column(this, 0, {40, 10, 55, 5})->addWidget(m_pages);
    setCurrentPage(TablePage);

    connect(m_editor, &WgtCameraInfoEditAlert::signalwillSaveOsd, this, &WgtOsdSetting::slot_willSaveOsd);
    connect(m_editor, &WgtCameraInfoEditAlert::changeStackedWidgetIndex, this, [this] {
        if (!std::exchange(m_isRefused, false)) // or the text would have to be typed again
            setCurrentPage(TablePage);
    });
}

void WgtOsdSetting::setUpTable()
{
    m_table->setMinimumHeight(261);
    m_table->setFocusPolicy(Qt::NoFocus);
    m_table->setShowGrid(false);
    m_table->setSelectionMode(QAbstractItemView::NoSelection);
    m_table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_table->setHorizontalHeaderLabels({tr("Location"), tr("Content"), tr("Operation")});
    m_table->verticalHeader()->hide();
    m_table->verticalHeader()->setSectionResizeMode(QHeaderView::Stretch);

    QHeaderView *const header = m_table->horizontalHeader();
    header->setFixedHeight(40);
    header->setSectionsClickable(false);
    header->setHighlightSections(false);
    m_table->setColumnWidth(LocationColumn, 190);
    m_table->setColumnWidth(ContentColumn, 325);
    m_table->setColumnWidth(OperationColumn, 190);
    header->setStretchLastSection(true);

    for (const int row : {OSD_LEFT_BOTTOM, OSD_RIGHT_BOTTOM}) {
        const bool isLeft = row == OSD_LEFT_BOTTOM;
        m_table->setItem(row, LocationColumn, cell(isLeft ? tr("LeftBottom") : tr("RightBottom")));
        m_table->setItem(row, ContentColumn, cell({}));
        auto *const edit = named<QPushButton>(isLeft ? "pBtn_EditLeft" : "pBtn_EditRight", tr("edit"));
        edit->setStyleSheet("QPushButton { color: #13B3FF; border: 0px; } QPushButton:disabled { color: #ADB9C7; }");
        edit->setCursor(Qt::PointingHandCursor);
        connect(edit, &QPushButton::clicked, this, [this, row] { slot_didClickedEditBtn(row); });
        m_table->setCellWidget(row, OperationColumn, edit);
    }
}

void WgtOsdSetting::setDevice(const std::string &deviceId, const std::string &deviceToken)
{
    if (deviceId != m_deviceId) {
        showText(OSD_LEFT_BOTTOM, {});
        showText(OSD_RIGHT_BOTTOM, {});
        setCurrentPage(TablePage);
    }
    m_deviceId = deviceId;
    m_deviceToken = deviceToken;
}

void WgtOsdSetting::setCurrentPage(int index)
{
    m_pages->setCurrentIndex(index);
}

void WgtOsdSetting::refreshOsdText()
{
    OsdTextMap texts = QvDataCore::Instance()->getOsdTextMap();
    showText(OSD_LEFT_BOTTOM, texts[OSD_LEFT_BOTTOM].empty() ? QString() : texts[OSD_LEFT_BOTTOM].front().text);
    QStringList lines;
    for (const OsdTextItem &line : texts[OSD_RIGHT_BOTTOM])
        lines << line.text;
    showText(OSD_RIGHT_BOTTOM, lines.join('\n'));
}

void WgtOsdSetting::showText(OSDLocationType corner, const QString &text)
{
    m_shownTexts[corner] = text;
    const QString placeholder = corner == OSD_LEFT_BOTTOM ? tr("temporary no content.") : tr("temporary no content");
    m_table->item(corner, ContentColumn)->setText(text.isEmpty() ? placeholder : text);
}

void WgtOsdSetting::slot_didClickedEditBtn(int type)
{
    setCurrentPage(EditorPage);
    m_editor->setOsdInfo(type, m_shownTexts[type == OSD_RIGHT_BOTTOM ? OSD_RIGHT_BOTTOM : OSD_LEFT_BOTTOM]);
}

void WgtOsdSetting::slot_willSaveOsd(OSDLocationType locationType, QString osdText)
{
    if (locationType == OSD_LEFT_BOTTOM)
        osdText = withoutWhitespace(osdText);
    const RequestGuard guard(this);
    if (send(locationType, osdText.split('\n').mid(0, maxLines)))
        return;
    if (!guard.isWanted())
        return;
    m_isRefused = true;
    ShowToast(ToastWarning,
              tr("Failed to save settings, Please check whether there are special characters such as %&, It is "
                 "recommended to delete and try again"),
              this);
}

bool WgtOsdSetting::send(OSDLocationType corner, const QStringList &lines)
{
    QvDataCore *const data = QvDataCore::Instance();
    std::vector<OsdTextItem> texts = data->getOsdTextMap()[corner];
    if (corner == OSD_LEFT_BOTTOM && !texts.empty())
        texts.front().text = lines.value(0); // the page does not show the others
    else
        texts = editedBlock(texts, lines);
    const std::vector<OsdTextItem> former = data->exchangeOsdTexts(corner, texts);
    refreshOsdText();

    const RequestGuard guard(this);
    const std::string id = m_deviceId;
    const auto save = settingsSaves::begin(QString::fromStdString(id));
    const QPointer<QWidget> pages(m_pages);
    if (QWidget *const focused = m_pages->focusWidget())
        focused->clearFocus(); // or it would jump to the page selector
    pages->setEnabled(false);
    const bool isSaved = QvCore::Instance()->changeOSDTextInfo(m_deviceId, m_deviceToken, corner);
    if (pages)
        pages->setEnabled(true);
    if (!isSaved && guard.isWanted() && id == m_deviceId) {
        data->exchangeOsdTexts(corner, former);
        refreshOsdText();
    }
    return isSaved;
}
