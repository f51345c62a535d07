#include "WgtFollow.h"

#include "core/QvCore.h"
#include "core/models/TreeNodes.h"
#include "devicetree/follow/DelegateFollow.h"
#include "devicetree/follow/FollowDelegateBase.h"
#include "devicetree/follow/FollowMenus.h"
#include "widgets/FormParts.h"

WgtFollow::WgtFollow(QWidget *parent)
    : QWidget(parent)
    , m_pFollowFeaturePopup(new WgtPopup<PopupFollowFeature>(this, 5))
    , m_pFollowMenuPopup(new WgtPopup<WgtFollowMune>(this, 0))
{
    auto *tree = form::named<FollowDelegateBase>("treeView_Follow", this);
    form::column(this, 0, {6, 6, 0, 6})->addWidget(tree);

    connect(tree->GetDelegate(), &DelegateFollow::signalShowRightBtnMune, this,
            [this](const QModelIndex &index, QPoint point) {
                const QPoint position = mapToGlobal(point) + QPoint(5, 0);
                if (follow_node::of(index)->info.kind == ROW_GROUP) {
                    m_pFollowFeaturePopup->content()->setModelIndex(index);
                    m_pFollowFeaturePopup->content()->popUp(position);
                } else {
                    m_pFollowMenuPopup->content()->SetIndex(index, index.model());
                    showInsideScreen(m_pFollowMenuPopup, position);
                }
            });
    for (QWidget *const menu : std::initializer_list<QWidget *>{m_pFollowFeaturePopup, m_pFollowMenuPopup})
        connect(QvCore::Instance(), &QvCore::signalLogout, menu, &QWidget::close);
}
