/*
 * Collects photo files and a person type, and hands both over in signaldidConfirmAddFaces; the
 * upload itself happens elsewhere. Picked files are checked by checkPhoto() and kept in m_photos
 * with their error, and only those without one count for the confirm button and the signal.
 * m_types runs parallel to the entries of the type box, with the entry for a custom name at the
 * end. The uploader reports back through setSending(), setCreatedType() and showResult(), which
 * leave the form ready for another attempt with the photos that remain.
 */
#include "pages/faces/library/WgtAddAbnormalFace.h"

#include "core/queue/UsageRecording.h"
#include "globals/OutsideImage.h"
#include "globals/UsageEvents.h"
#include "pages/faces/FacePageTools.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/faces/JxSuspectType.h"
#include "widgets/FormParts.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/pickers/FilePickers.h"

#include <QComboBox>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>
#include <QShowEvent>
#include <QTextEdit>

#include <algorithm>

namespace {

// The translations of "SizeTooBig" and "ResolutionTooLow" name these limits, too.
constexpr qint64 maxFileSize = 2 * 1024 * 1024;
// The two lower limits work together in checkPhoto(): a photo is refused only if it falls below
// both of them.
constexpr int minSide = 150;
constexpr int minPixels = 150 * 200;
constexpr int toastSeconds = 3;

constexpr auto styles = R"(
* { font-family: "Microsoft YaHei"; }
#wgt_bg { background: white; border-radius: 4px; }
#lab_Title { font-size: 16px; color: #36414c; }
#pLbl_topTip { font-size: 12px; color: #7D8B99; }
#pBtn_Upload { border: none; font-size: 14px; color: #26A5FF; }
#pWgt_content { background: #f5f8fa; border: 1px solid #d7e0eb; }
#pEdit_files, #pLbl_count { border: none; font-size: 12px; color: #5c6166; background: #f5f8fa; }
#pBox_Types { font-size: 12px; }
#pBtn_add_Cancel { border: 1px solid #d0d9e4; background: white; color: #36414c; })";

} // namespace

WgtAddAbnormalFace::WgtAddAbnormalFace(QWidget *parent)
    : QWidget(parent, Qt::FramelessWindowHint)
    , m_upload(form::named<QPushButton>("pBtn_Upload", tr("+上传文件")))
    , m_fileList(form::named<QTextEdit>("pEdit_files"))
    , m_count(faces::plainLabel("pLbl_count"))
    , m_typeBox(faces::comboBox("pBox_Types"))
    , m_customName(form::named<QLineEdit>("pEdit_TypeName"))
    , m_confirm(faces::button("pBtn_add_Confirm", tr("确定"), "filled"))
{
    setStyleSheet(QString(faces::buttonStyles) + styles);
    setFixedSize(681, 573);

    QPushButton *close = faces::closeButton("pBtn_close");
    auto *title = form::row(nullptr);
    title->addWidget(faces::plainLabel("lab_Title", tr("异常人员底库")), 1);
    title->addWidget(close);
    auto *column = form::column(form::panel(this, "wgt_bg", 10), 0, {20, 18, 20, 0});
    column->addLayout(title);
    column->addLayout(createFields(), 1);
    column->addLayout(createButtons());

    m_customName->hide();
    // One to ten letters, digits or Chinese characters. An empty field is no match but can still
    // become one, so customType() has to test for it.
    m_customName->setValidator(
        new QRegularExpressionValidator(QRegularExpression(R"([a-zA-Z0-9\x{4e00}-\x{9fa5}]{1,10})"), this));

    using Self = WgtAddAbnormalFace;
    connect(close, &QPushButton::clicked, this, &Self::signalClose);
    connect(m_typeBox, &QComboBox::currentTextChanged, this, &Self::on_cbBox_PersonClassify_currentTextChanged);
    connect(m_customName, &QLineEdit::textChanged, this, &Self::slot_customTypeTextChanged);
}

QLayout *WgtAddAbnormalFace::createFields()
{
    QLabel *tip = faces::plainLabel(
        "pLbl_topTip", tr("必须上传正脸照、五官无遮挡，照片分辨率不低于150*200支持jpg、png格式。"), Qt::AlignTop);
    tip->setWordWrap(true);
    m_upload->setCursor(Qt::PointingHandCursor);
    connect(m_upload, &QPushButton::clicked, this, &WgtAddAbnormalFace::on_pBtn_Upload_clicked);

    m_fileList->setReadOnly(true);
    m_fileList->setAcceptRichText(false);
    m_count->setIndent(4);
    auto *files = form::named<QFrame>("pWgt_content");
    auto *fileColumn = form::column(files, 0, {8, 8, 8, 8});
    fileColumn->addWidget(m_fileList);
    fileColumn->addWidget(m_count);

    m_typeBox->setFixedWidth(172);
    m_customName->setFixedSize(224, 32);
    m_customName->setPlaceholderText(tr("请输入自定义分类名称"));
    auto *typeRow = form::row(nullptr, 10);
    typeRow->addWidget(m_typeBox);
    typeRow->addWidget(m_customName);
    typeRow->addStretch();

    auto *grid = new QGridLayout;
    grid->setContentsMargins(40, 36, 40, 0);
    grid->setSpacing(16);
    grid->addWidget(faces::plainLabel("pLbl_topTitle", tr("异常人员底库"), Qt::AlignTop), 0, 0);
    grid->addWidget(tip, 0, 1);
    grid->addWidget(m_upload, 1, 1, Qt::AlignLeft);
    grid->addWidget(faces::plainLabel("pLbl_midTitle", tr("已上传："), Qt::AlignTop), 2, 0);
    grid->addWidget(files, 2, 1);
    grid->addWidget(faces::plainLabel("pLbl_bottomTitle", tr("人员分类")), 3, 0);
    grid->addLayout(typeRow, 3, 1);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(2, 1);
    return grid;
}

QLayout *WgtAddAbnormalFace::createButtons()
{
    QPushButton *cancel = faces::button("pBtn_add_Cancel", tr("取消"), "plain");
    connect(m_confirm, &QPushButton::clicked, this, &WgtAddAbnormalFace::on_pBtn_add_Confirm_clicked);
    // Only this button is recorded as a cancel; the close button in the title row emits
    // signalClose directly.
    connect(cancel, &QPushButton::clicked, this, [this] {
        RecordEventAspect::Before(g_usageEvents.pc_face_recognition_add_cancel);
        emit signalClose();
        RecordEventAspect::After(g_usageEvents.pc_face_recognition_add_cancel);
    });

    auto *row = form::row(nullptr, 16, {0, 45, 0, 45});
    row->addStretch();
    for (QPushButton *button : {m_confirm, cancel}) {
        button->setFixedWidth(80);
        row->addWidget(button);
    }
    row->addStretch();
    return row;
}

// Starts the form afresh: the clear() also drops the photos, the created types and the sending
// state. The index of an entry in the box is its index in m_types, so both have to be filled in
// the same order. With three types, the custom entry gets index 3.
void WgtAddAbnormalFace::setSuspectTypes(QVector<JxSuspectType *> types, JxSuspectType *current)
{
    clear();
    for (const JxSuspectType *type : qAsConst(types))
        m_types.append({type->typeId, type->typeName, type->orgId});
    m_types.append({PersonType::customId, tr("Definition"), {}});
    // The box is filled only after m_types is complete. Its first entry becomes current at once
    // and triggers the text slot, which compares the index with the last of m_types; with a list
    // that is still growing, the first type would pass for the custom entry and the name field
    // would appear.
    for (const PersonType &type : qAsConst(m_types))
        m_typeBox->addItem(type.typeName);
    // Without a current type the first entry stays selected.
    if (current)
        m_typeBox->setCurrentText(current->typeName);
}

void WgtAddAbnormalFace::clear()
{
    m_typeBox->clear();
    m_types.clear();
    m_createdTypes.clear();
    m_photos.clear();
    setSending(false);
    showPhotos();
}

// The close and cancel buttons are left alone, so that the operator can leave during an upload.
// The confirm button depends on the photos as well, so it is not simply switched back on at the
// end.
void WgtAddAbnormalFace::setSending(bool isSending)
{
    m_isSending = isSending;
    for (QWidget *field : QWidgetList{m_upload, m_typeBox, m_customName})
        field->setDisabled(isSending);
    updateConfirmButton();
}

// Has to run after each change of m_photos or m_isSending. For the photos, showPhotos() does it.
void WgtAddAbnormalFace::updateConfirmButton()
{
    m_confirm->setEnabled(!m_isSending && !acceptedPhotos().isEmpty());
}

void WgtAddAbnormalFace::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    if (event->spontaneous()) // the window comes back after it was minimised
        return;
    // The created types are kept: if the operator enters such a name again, customType() still
    // finds the id.
    m_photos.clear();
    showPhotos();
    // This overrides an earlier choice, so the type that is passed to setSuspectTypes() stays
    // selected only if that call comes after the widget is shown.
    m_typeBox->setCurrentIndex(0);
    // Done here as well as in the slot of the box, because the box reports nothing if its first
    // entry was current already.
    m_customName->clear();
    m_customName->setVisible(isCustomEntryCurrent());
}

bool WgtAddAbnormalFace::isCustomEntryCurrent() const
{
    // Without types the index and the size less one would both be -1, and an empty box would count
    // as the custom entry.
    return !m_types.isEmpty() && m_typeBox->currentIndex() == m_types.size() - 1;
}

void WgtAddAbnormalFace::on_cbBox_PersonClassify_currentTextChanged(QString)
{
    m_customName->clear();
    m_customName->setVisible(isCustomEntryCurrent());
}

// Strips punctuation from whatever reaches the field, so "a—b" becomes "ab". The setText() calls
// this slot once more, but then nothing is left to remove and the texts are equal, which ends the
// recursion.
void WgtAddAbnormalFace::slot_customTypeTextChanged(QString txt)
{
    for (const QChar punctuation : QStringLiteral("~`！@#￥%…&*（）—-+=｛｝【】|、：；“”‘’《，》。？"))
        txt.remove(punctuation);
    if (txt != m_customName->text()) // setText() moves the cursor
        m_customName->setText(txt);
}

void WgtAddAbnormalFace::on_pBtn_Upload_clicked()
{
    // Picking the files and reading them both take time, so the guard is asked after each of the
    // two, before any member is changed.
    const RequestGuard guard(this);
    const QStringList paths =
        pickFiles(this, tr("Select a face photo"), faces::startFolder(), "*.jpg *.png *.JPG *.PNG");
    if (paths.isEmpty() || !guard.isWanted())
        return;
    QVector<Photo> photos;
    // The task fills only the local list, and checkPhoto() is static. The new selection replaces
    // the old one as a whole once the task is over.
    RunTaskWithLoading({}, this, [&] { // reads them all
        for (const QString &path : paths)
            photos.append({path, checkPhoto(path)});
    });
    if (!guard.isWanted())
        return;
    m_photos = photos;
    showPhotos();
}

// Returns the reason why a file cannot be uploaded, or an empty text if it can. The order matters:
// file size and pixel count are tested before read() loads the image, so that an oversized one is
// never loaded. A file of exactly 2097152 bytes still passes.
QString WgtAddAbnormalFace::checkPhoto(const QString &path)
{
    if (QFileInfo(path).size() > maxFileSize)
        return tr("SizeTooBig");

    if (outsideImage::hasTooManyPixels(outsideImage::sizeOf(path)))
        return tr("The resolution is too high; at most 50 million pixels are allowed");

    const QSize size = outsideImage::read(path).size();
    if (size.isEmpty() || outsideImage::isCutOffJpeg(path))
        return tr("The file is damaged or not an image");
    // Refused only if the shorter side is below 150 and the area below 30000 pixels. 140 x 200 has
    // 28000 pixels and is refused; 140 x 300 has 42000 and passes in spite of its narrow side.
    if (std::min(size.width(), size.height()) < minSide && size.width() * size.height() < minPixels)
        return tr("ResolutionTooLow");
    return {};
}

// Lists the first photos by file name, each with its problem in red below it. The total appears
// only if some are left out: of five photos, the default shows three names and the count 5,
// whereas three photos show no count.
void WgtAddAbnormalFace::showPhotos(int listedCount)
{
    updateConfirmButton();
    m_count->setText(m_photos.size() > listedCount ? tr("etc") + QString::number(m_photos.size()) + tr("images")
                                                   : QString());
    if (m_photos.isEmpty())
        return m_fileList->clear();

    QStringList lines;
    for (const Photo &photo : m_photos.mid(0, listedCount)) {
        // File names and problems are put into HTML, so they are escaped; a name with "<" or "&"
        // would otherwise garble the list.
        lines += QString(R"(<span style="font-size:9pt;">%1</span>)").arg(photo.path.section('/', -1).toHtmlEscaped());
        const QString problem = photo.error.isEmpty() ? photo.refusal : photo.error;
        if (!problem.isEmpty())
            lines += QString(R"(<span style="font-size:9pt;color:red;">%1</span>)").arg(problem.toHtmlEscaped());
    }
    m_fileList->setHtml(QString("<html><body><p>%1</p><p>%2</p></body></html>")
                            .arg(tr("Upload files conditions"), lines.join("<br/>")));
}

// Drops the uploaded photos and gives the others their new reasons; one that is not in `refusals`
// loses its old reason. If a was uploaded, b refused and c had failed the check, then b and c
// remain and the result is false.
bool WgtAddAbnormalFace::showResult(const QStringList &uploadedPaths, const QHash<QString, QString> &refusals)
{
    const auto isUploaded = [&](const Photo &photo) { return uploadedPaths.contains(photo.path); };
    m_photos.erase(std::remove_if(m_photos.begin(), m_photos.end(), isUploaded), m_photos.end());
    for (Photo &photo : m_photos)
        photo.refusal = refusals.value(photo.path);
    // Lists all that remain, so that no reason is hidden behind the count.
    showPhotos(m_photos.size());
    return m_photos.isEmpty();
}

// Kept apart from m_types, because customType() rejects the names in there as duplicates, while a
// created type has to be usable again when its remaining photos are confirmed.
void WgtAddAbnormalFace::setCreatedType(const PersonType &type)
{
    m_createdTypes.append(type);
}

void WgtAddAbnormalFace::on_pBtn_add_Confirm_clicked()
{
    RecordEventAspect::Before(g_usageEvents.pc_face_recognition_add_confirm);
    // A function of its own, so that its early returns cannot skip the second half of the record.
    confirm();
    RecordEventAspect::After(g_usageEvents.pc_face_recognition_add_confirm);
}

// A refusal by the service does not exclude a photo, so confirming again sends it once more. Only
// an error from checkPhoto() does.
QStringList WgtAddAbnormalFace::acceptedPhotos() const
{
    QStringList paths;
    for (const Photo &photo : m_photos) {
        if (photo.error.isEmpty())
            paths.append(photo.path);
    }
    return paths;
}

void WgtAddAbnormalFace::confirm()
{
    const QStringList accepted = acceptedPhotos();
    const int index = m_typeBox->currentIndex();
    if (index < 0 || index >= m_types.size() || accepted.isEmpty())
        return;
    // customType() has already told the operator what is wrong when it returns nothing, so the
    // form just stays open.
    if (const std::optional<PersonType> type = isCustomEntryCurrent() ? customType() : m_types[index])
        emit signaldidConfirmAddFaces(accepted, *type);
}

std::optional<PersonType> WgtAddAbnormalFace::customType()
{
    const QString name = m_customName->text();
    const auto hasName = [&](const PersonType &type) { return type.typeName == name; };
    if (name.isEmpty()) {
        ShowToast(ToastError, tr("Please enter a custom classification name"), this, toastSeconds);
        return {};
    }
    // m_types contains the custom entry too, so its own label cannot be used as a name either.
    if (std::any_of(m_types.cbegin(), m_types.cend(), hasName)) {
        ShowToast(ToastError, tr("Duplicate custom classification name, Please reenter"), this, toastSeconds);
        return {};
    }
    const auto created = std::find_if(m_createdTypes.cbegin(), m_createdTypes.cend(), hasName);
    // A type from an earlier attempt is returned with its id. With customId instead, the receiver
    // would take it for a new type.
    return created != m_createdTypes.cend() ? *created : PersonType{PersonType::customId, name, {}};
}
