<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>Fennick::GraphicsItem</name>
    <message>
        <source>polygon</source>
        <translation>多边形</translation>
    </message>
    <message>
        <source>ellipse</source>
        <translation>椭圆</translation>
    </message>
    <message>
        <source>rectangle</source>
        <translation>矩形</translation>
    </message>
    <message>
        <source>bezier</source>
        <translation>贝塞尔曲线</translation>
    </message>
    <message>
        <source>line</source>
        <translation>直线</translation>
    </message>
</context>
<context>
    <name>Fennick::GraphicsItemGroup</name>
    <message>
        <source>group</source>
        <translation>组合</translation>
    </message>
</context>
<context>
    <name>Fennick::GraphicsTextItem</name>
    <message>
        <source>word</source>
        <translation>文字</translation>
    </message>
    <message>
        <source>Text</source>
        <translation>文字</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Undo Add %1</source>
        <translation>撤销添加 %1</translation>
    </message>
    <message>
        <source>Redo Add %1</source>
        <translation>添加 %1</translation>
    </message>
    <message>
        <source>Item at (%1, %2)</source>
        <translation>位于 (%1, %2) 的图形</translation>
    </message>
    <message>
        <source>Undo Delete %1</source>
        <translation>撤销删除 %1 个图形</translation>
    </message>
    <message>
        <source>Redo Delete %1</source>
        <translation>删除 %1 个图形</translation>
    </message>
    <message>
        <source>Undo Move %1,%2</source>
        <translation>撤销移动 %1,%2</translation>
    </message>
    <message>
        <source>Redo Move %1,%2</source>
        <translation>移动 %1,%2</translation>
    </message>
    <message>
        <source> mergeWith Resize %1,%2,%3,%4</source>
        <translation> 合并缩放 %1,%2,%3,%4</translation>
    </message>
    <message>
        <source>Undo Resize %1,%2 ,handle:%3</source>
        <translation>撤销缩放 %1,%2，控制点：%3</translation>
    </message>
    <message>
        <source>Redo Resize %1,%2 ,handle:%3</source>
        <translation>缩放 %1,%2，控制点：%3</translation>
    </message>
    <message>
        <source> mergeWith Control %1,%2,%3</source>
        <translation> 合并调整 %1,%2,%3</translation>
    </message>
    <message>
        <source>Undo Control %1,%2</source>
        <translation>撤销调整顶点 %1,%2</translation>
    </message>
    <message>
        <source>Redo Control %1,%2</source>
        <translation>调整顶点 %1,%2</translation>
    </message>
    <message>
        <source>Undo Rotate %1</source>
        <translation>撤销旋转 %1</translation>
    </message>
    <message>
        <source>Redo Rotate %1</source>
        <translation>旋转 %1</translation>
    </message>
    <message>
        <source>Undo Group %1</source>
        <translation>撤销组合 %1 个图形</translation>
    </message>
    <message>
        <source>Redo Group %1</source>
        <translation>组合 %1 个图形</translation>
    </message>
    <message>
        <source>Undo UnGroup %1</source>
        <translation>撤销取消组合 %1 个图形</translation>
    </message>
    <message>
        <source>Redo UnGroup %1</source>
        <translation>取消组合 %1 个图形</translation>
    </message>
</context>
<context>
    <name>WgtCustomDraw</name>
    <message>
        <source>DetectEdit</source>
        <translation>编辑检测区域</translation>
    </message>
</context>
</TS>
