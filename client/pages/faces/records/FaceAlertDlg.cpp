/*
 * Shows one face alert in a frameless window, either as a comparison of the snapshot with the
 * library photo or, for an unidentified face in a white list, as the snapshot alone.
 * showAlarmInfo() picks the page first and then fills in pictures, time and device, because the
 * choice of pictures depends on the page. The window is reused: closing it empties picture and
 * text labels and emits signalClose, and the next record fills them again.
 */
#include "pages/faces/records/FaceAlertDlg.h"

#include "globals/ScreenPixels.h"
#include "pages/faces/FacePageTools.h"
#include "restmgr/faces/JxSuspectAlertModel.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <Gorrin/TimeText.h>

#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

namespace {

constexpr int photoWidth = 90;
constexpr int photoHeight = 120;
// The similarity has to be above this, so a value of exactly 0.5 does not identify anyone.
constexpr double identificationThreshold = 0.5;

constexpr auto styles = R"(
#pWgt_bg { background: white; border-radius: 4px; }
QLabel { color: #333333; font-size: 12px; }
#pLbl_title { font-size: 18px; }
#pLbl_typeName { color: red; font-size: 15px; }
#pLbl_similarity { color: red; font-size: 22px; font-weight: 500; }
#label_5 { image: url(:/LibMessage/Assets/Image/LibMessage/icon_attention.png); })";

// Only the lower text gets the fixed width of the photo. The layout has no parent yet; the caller
// has to add it to one.
QLayout *photoColumn(QLabel *title, QLabel *photo, QLabel *infoTitle, QLabel *info)
{
    info->setFixedWidth(photoWidth);
    auto *column = form::column(nullptr, 6);
    for (QLabel *label : {title, photo, infoTitle, info})
        column->addWidget(label);
    column->addStretch();
    return column;
}

} // namespace

FaceAlertDlg::FaceAlertDlg(QWidget *parent)
    : QWidget(parent, Qt::Dialog | Qt::FramelessWindowHint)
    , m_title(faces::plainLabel("pLbl_title", {}, Qt::AlignCenter))
    , m_pages(form::named<QStackedWidget>("stackedWidget"))
    , m_snapshot(faces::imageLabel("pWgt_snap", photoWidth, photoHeight))
    , m_snapshotInfo(faces::plainLabel("pLbl_snapInfo"))
    , m_attention(faces::imageLabel("label_5", 45, 40))
    , m_typeName(faces::plainLabel("pLbl_typeName", {}, Qt::AlignCenter))
    , m_similarity(faces::plainLabel("pLbl_similarity", {}, Qt::AlignCenter))
    , m_libraryPhoto(faces::imageLabel("pWgt_base", photoWidth, photoHeight))
    , m_libraryName(faces::plainLabel("pLbl_baseInfo"))
    , m_stranger(faces::plainLabel("pLb_lStrangerImg", {}, Qt::AlignCenter))
    , m_time(faces::plainLabel("pLbl_time"))
    , m_device(faces::plainLabel("pLbl_device"))
{
    makeTranslucent(this);
    setStyleSheet(styles);
    setFixedSize(660, 450);

    QPushButton *close = faces::closeButton("pBtn_close");
    connect(close, &QPushButton::clicked, this, &FaceAlertDlg::on_pBtn_close_clicked);
    auto *top = form::row(nullptr, 0, {30, 14, 10, 26});
    top->addWidget(m_title);
    top->addWidget(close);

    // The order counts: showComparison() selects this page by its index 0. The second page is the
    // label m_stranger itself, which shows the snapshot as its pixmap.
    m_pages->addWidget(createComparisonPage());
    m_pages->addWidget(m_stranger);
    m_device->setWordWrap(true);
    auto *facts = new QFormLayout;
    facts->addRow(faces::plainLabel("label", tr("抓拍时间：")), m_time);
    facts->addRow(faces::plainLabel("label_2", tr("抓拍设备：")), m_device);
    auto *centre = form::column(nullptr, 10, {140, 0, 140, 0});
    centre->addWidget(m_pages, 1);
    centre->addLayout(facts);

    QLabel *page = faces::plainLabel("pLbl_page", "1/1", Qt::AlignRight | Qt::AlignVCenter);
    page->setFixedHeight(51);
    page->setIndent(40);
    auto *column = form::column(form::panel(this, "pWgt_bg", 5));
    column->addLayout(top);
    column->addLayout(centre, 1);
    column->addWidget(page);
}

QWidget *FaceAlertDlg::createComparisonPage()
{
    m_typeName->setWordWrap(true);
    auto *match = form::column(nullptr, 6, {0, 24, 0, 0});
    match->addWidget(m_attention, 0, Qt::AlignHCenter);
    match->addWidget(m_typeName);
    match->addWidget(faces::plainLabel("pLbl_similarityTitle", tr("相似度"), Qt::AlignCenter));
    match->addWidget(m_similarity);
    match->addStretch();

    auto *page = form::named<QWidget>("page_1");
    auto *row = form::row(page, 20);
    row->addLayout(photoColumn(faces::plainLabel("pLbl_snapTitle", tr("人脸抓拍"), Qt::AlignCenter), m_snapshot,
                               faces::plainLabel("pLbl_snapInfo_title", tr("抓拍照片属性：")), m_snapshotInfo));
    row->addLayout(match, 1);
    row->addLayout(photoColumn(faces::plainLabel("pLbl_baseTitle", tr("底库照片"), Qt::AlignCenter), m_libraryPhoto,
                               faces::plainLabel("pLbl_baseInfo_title", tr("底库照片名称：")), m_libraryName));
    return page;
}

// The record must not be null. It is only read during this call, and no pointer to it is kept.
void FaceAlertDlg::showAlarmInfo(const JxSuspectAlertModel *record)
{
    const bool isIdentified = record->similarity > identificationThreshold;
    // Only a white list can lead to the stranger page. A similarity of 0.4 shows a stranger there,
    // but in any other library the comparison with its 40 percent.
    if (record->libType == "white" && !isIdentified)
        showStranger();
    else
        showComparison(*record);
    // Has to follow the choice of the page, because showPictures() looks at the current one to
    // decide which labels to fill.
    showPictures(*record);
    m_time->setText(Gorrin::timeText(record->time));
    m_device->setText(faces::placeText(record->orgName, record->macName));

    // Centres the window over the one that contains the parent: with a frame 1000 wide, the left
    // edge is (1000 - 660) / 2 = 170 from the frame's. Without a parent the position is left as it
    // is.
    if (const QWidget *frame = parentWidget() ? parentWidget()->window() : nullptr)
        move(frame->pos() + QPoint((frame->width() - width()) / 2, (frame->height() - height()) / 2));
    show();
}

void FaceAlertDlg::showStranger()
{
    m_title->setText(tr("suspected strangers found"));
    m_pages->setCurrentWidget(m_stranger);
}

void FaceAlertDlg::showComparison(const JxSuspectAlertModel &record)
{
    const bool isWhiteList = record.libType == "white";
    m_title->setText(isWhiteList ? tr("identified persons in the white list") : tr("suspected person"));
    // The warning sign is set on each call, since the previous record may have come from the other
    // kind of list.
    m_attention->setVisible(!isWhiteList);
    m_pages->setCurrentIndex(0);
    faces::setElidedText(m_libraryName, record.suspectName, Qt::ElideMiddle, photoWidth);
    m_typeName->setText(record.typeName);
    m_similarity->setText(faces::wholePercentText(record.similarity));
}

void FaceAlertDlg::showPictures(const JxSuspectAlertModel &record)
{
    // The stranger page has neither a library photo nor a text about the snapshot, so one picture
    // is enough.
    if (m_pages->currentWidget() == m_stranger)
        return setPicture(record.picture, "white_snap");
    setPicture(record.picture, "snap");
    setPicture(record.suspectPicture, "suspect");
    // Whole units of 1024, rounded down: 2047 gives 1k and 1000 gives 0k. If the size is zero or
    // less, the text stays empty.
    const QString info = record.pictureSize > 0 ? QString("JPG\n%1k").arg(record.pictureSize / 1024) : QString();
    faces::setElidedText(m_snapshotInfo, info, Qt::ElideRight, 2 * photoWidth);
}

// The tag names the label, and an unknown tag changes nothing. A null picture is not scaled but
// still set, so the label goes blank instead of keeping the photo of an earlier record.
void FaceAlertDlg::setPicture(QPixmap picture, QVariant tag)
{
    const QHash<QString, QLabel *> labels = {
        {"snap", m_snapshot}, {"suspect", m_libraryPhoto}, {"white_snap", m_stranger}};
    if (!picture.isNull())
        picture = scaledForScreen(picture, {photoWidth, photoHeight});
    if (QLabel *label = labels.value(tag.toString()))
        label->setPixmap(picture);
}

// Clearing the labels and emitting signalClose are left to closeEvent(), so they happen in the
// same way however the window is closed.
void FaceAlertDlg::slotClose()
{
    close();
}

// The window manager can close the window too, and the frame has to follow.
void FaceAlertDlg::closeEvent(QCloseEvent *event)
{
    QWidget::closeEvent(event);
    // Without this, the photos and names of the last person would still be in the labels when the
    // window is used again.
    for (QLabel *label : {m_snapshot, m_libraryPhoto, m_stranger, m_libraryName, m_typeName, m_device}) {
        label->clear();
        label->setToolTip({});
    }
    // Comes last, so the labels are already empty when a receiver reacts.
    emit signalClose();
}
