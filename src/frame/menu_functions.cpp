/*
 * Holds the menu functions that can be named, and the table that turns German menu paths into
 * English ones. Both are built at their first use and stay unchanged until the program ends, so
 * callers may keep the reference to the list. A backslash separates the levels of a path, but
 * paths are compared as a whole and never level by level.
 */
#include "frame/menu_functions.h"

#include <QHash>

const QList<TMenuFunction>& GetMenuFunctions()
{
    static const QList<TMenuFunction> functions = {
        {"Datei", "!!Datei"},
        {"Datei\\Neues Projekt", "!!Neues Projekt"},
        {"Datei\\SpeichernUnter", "!!Projekt speichern unter..."},
        {"Configuration", "!!Konfiguration"},
        {"Edit", "!!Ansichten"},
        {"Import", "!!Import"},
        {"EditMenu", "!!Bearbeiten"},
        {"Publish", "!!Publizieren"},
        {"Preview", "!!Vorschau"},
        {"Tools", "!!Werkzeuge"},
        {"nin", "Nin"},
    };
    return functions;
}

QString TranslateMenuPath(const QString& germanPath)
{
    // The top level can't be translated by itself: "Extras" becomes "Configuration", but
    // "Extras\Aktualisierung" goes to "Publish\Update" and "Extras\AnzeigePreise" to
    // "Preview\Prices". A new path therefore needs an entry of its own, even when its parent has
    // one. No English path in the table is also a German key, so translating a path twice does no
    // harm.
    static const QHash<QString, QString> englishPaths = {
        {"Extras", "Configuration"},
        {"Extras\\Einstellungen", "Configuration\\Settings"},
        {"Drucken\\Einstellungen", "Configuration\\PrintCatalog"},
        {"Drucken\\ViewerStueckliste", "Configuration\\PrintModule"},
        {"Drucken\\ViewerBestellung", "Configuration\\PrintOrder"},
        {"Extras\\Aktualisierung", "Publish\\Update"},
        {"Extras\\Benutzerverwaltung", "Configuration\\UserManagement"},
        {"Import\\Komplett", "Import\\Complete"},
        {"Import\\Stücklisten", "Import\\PartsList"},
        {"Import\\Bilder/Icons", "Import\\DataTypes\\Pictures"},
        {"Import\\Katalogstruktur", "Import\\CatalogStruct"},
        {"Import\\Dokumentation", "Import\\Documentation"},
        {"Import\\DokuLinks", "Import\\DocuLinks"},
        {"Import\\VolltextIndex", "Import\\FulltextIndex"},
        {"Import\\VolltextHistory", "Import\\History"},
        {"Import\\PreisInfo", "Import\\Price"},
        {"Import\\Zeichnungen", "Import\\Drawings"},
        {"Import\\Bilderpool", "Import\\PicturePool"},
        {"Tools\\EditIcons", "EditMenu\\DataTypes\\Pictures"},
        {"Tools\\EditEnums", "EditMenu\\DataTypes\\Enums"},
        {"Tools\\Baugruppe", "EditMenu\\Modules"},
        {"Tools\\KapitelDelHierarchisch", "EditMenu\\DeleteChapters"},
        {"Tools\\EditDokuLink", "EditMenu\\DocuLinks"},
        {"Export", "Publish"},
        {"Export\\CD", "Publish\\CD"},
        {"Export\\CDSatz", "Publish\\CDSet"},
        {"Export\\IntranetViewer", "Publish\\Intranet"},
        {"Export\\Copy", "Publish\\CopyCatalog"},
        {"Export\\HTML", "Publish\\HTML"},
        {"Drucken\\Drucken", "Publish\\PrintCatalog"},
        {"Test", "Preview"},
        {"Test\\Viewer", "Preview\\CDViewer"},
        {"Extras\\AnzeigePreise", "Preview\\Prices"},
        {"Edit\\Struktur", "Edit\\Structur"},
        {"Edit\\Zeichnung", "Edit\\Drawings"},
        {"Edit\\Baugruppe", "Edit\\Modul"},
        {"Edit\\Dokumente", "Edit\\Documents"},
        {"Edit\\Kapitel", "Edit\\Chapter"},
        {"Edit\\Dokulink", "Edit\\Doculink"},
        {"Export\\AnyTable", "Tools\\ExportTable"},
        {"Tools\\FehlendeZeichnungen", "Tools\\MissingDrawings"},
        {"Tools\\Konsistenz", "Tools\\CheckConsistency"},
        {"Tools\\BGDelHierarchisch", "Tools\\ModDelHierarchically"},
    };
    // The second argument is the answer for a path without an entry. "Drucken" alone has none and
    // comes back unchanged, although paths below it are translated. The match is exact, including
    // upper and lower case.
    return englishPaths.value(germanPath, germanPath);
}
