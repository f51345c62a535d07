# The texts of the windows. The code has them in tr("…"), two thirds in English and the others in Chinese;
# assets/translations/ has the other language, and better English where the code's own is not good enough. When texts
# have changed,
#
#     cmake --build build/release --target texts
#
# collects them. Fill in what the .ts files of your folder then call "unfinished"; a test names what is missing.
#
# A third language needs .ts files of its own, a place in the loop and the list below, and changes in applyLanguage,
# InitializeCityConfig, WgtChangeLanguage, DlgDistributionNetwork, QvApplication, assets/translations/collect, ./run and
# InstallLanguage.cmake.
#
# The client loads one file for each module and language. Whoever links ModuleTexts has them as resources.

block()

set(translations ${CMAKE_SOURCE_DIR}/assets/translations)
add_custom_target(texts COMMAND ${translations}/collect VERBATIM)

# dorvik_module_texts(<file> <language> <.ts file>...): compiles them to <file>.qm, an empty one if need be.
function(dorvik_module_texts file language)
    set(empty ${CMAKE_BINARY_DIR}/texts/empty_${language}.ts)
    file(CONFIGURE OUTPUT ${empty} CONTENT "<!DOCTYPE TS><TS version=\"2.1\" language=\"@language@\"/>\n" @ONLY)
    set(module ${CMAKE_BINARY_DIR}/texts/${file}_${language}.qm)
    add_custom_command(OUTPUT ${module} DEPENDS ${ARGN} VERBATIM
        COMMAND Qt5::lrelease -silent ${empty} ${ARGN} -qm ${module})
endfunction()

foreach(language zh en)
    # Which folders' texts go into which module: all others belong to "dorvik".
    file(GLOB dorvik CONFIGURE_DEPENDS ${translations}/*_${language}.ts)
    set(qvuicommon ${dorvik})
    set(qvdatacore ${dorvik})
    list(FILTER qvuicommon INCLUDE REGEX "/(toolkit-|client-widgets)")
    list(FILTER qvdatacore INCLUDE REGEX "/client-(cloudapi|records|restmgr|core)")
    list(REMOVE_ITEM dorvik ${qvuicommon} ${qvdatacore})

    dorvik_module_texts(dorvik ${language} ${dorvik})
    dorvik_module_texts(qvuicommon ${language} ${qvuicommon})
    dorvik_module_texts(qvdatacore ${language} ${qvdatacore})
endforeach()

# Qt's own texts in Chinese.
find_file(QT_CHINESE_TEXTS qtbase_zh_CN.qm PATHS /usr/share/qt5/translations REQUIRED)
configure_file(${QT_CHINESE_TEXTS} ${CMAKE_BINARY_DIR}/texts/widgets_zh.qm COPYONLY)

file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/texts/texts.qrc CONTENT [[
<RCC>
    <qresource prefix="/Orvane/Assets/transtrator">
        <file>dorvik_zh.qm</file>
        <file>dorvik_en.qm</file>
        <file>qvuicommon_zh.qm</file>
        <file>qvuicommon_en.qm</file>
        <file>qvdatacore_zh.qm</file>
        <file>qvdatacore_en.qm</file>
        <file>widgets_zh.qm</file>
    </qresource>
</RCC>
]])
qt5_add_resources(resources ${CMAKE_BINARY_DIR}/texts/texts.qrc)
add_library(ModuleTexts OBJECT ${resources})

dorvik_tests(ModuleTexts FOLDER assets/translations/tests LINKS Qt5::Core)

endblock()
