/*
 * Translates fixed English texts of message boxes, menus and dialogs into the user's language. A
 * constant table has a row for each text, with the English as its key and a column for each
 * language. A lookup cuts the user's locale down to its language, takes that as the column, finds
 * the row by the exact English text and gives the string where both meet. If either is missing,
 * the result is null. English has no column, so an English locale ends there too.
 */
#include "platform/window/words.h"
#include "platform/kernel/language.h"
#include <algorithm>
#include <iterator>
#include <string_view>

// The position here is the column in each row, so a new language goes in the same place in both.
// The check below then fails until every row has its additional translation.
static constexpr std::string_view languages[] = {"de", "es", "fr", "it", "ja"};

// Those of one menu or dialog have different mnemonics.
static constexpr struct
{
    // The key is compared whole, with its tilde and colon: "Help" gives "Hilfe" and "~Help" gives
    // "~Hilfe", from rows of their own. Whoever changes it must change the text that is asked for
    // as well.
    std::string_view english;
    // A translation keeps the %s of its English text, and the tab with the keys behind it. Those
    // left out at a row's end become null, which is why a check of the last column finds them.
    const char* others[std::size(languages)];
} words[] = {
    // Message boxes
    {"OK", {"OK", "Aceptar", "OK", "OK", "OK"}},
    {"Cancel", {"Abbrechen", "Cancelar", "Annuler", "Annulla", "キャンセル"}},
    {"~Abort", {"~Abbrechen", "~Anular", "~Abandonner", "I~nterrompi", "中止(~A)"}},
    {"~Retry", {"~Wiederholen", "~Reintentar", "~Réessayer", "~Riprova", "再試行(~R)"}},
    {"~Ignore", {"~Ignorieren", "~Omitir", "~Ignorer", "~Ignora", "無視(~I)"}},
    {"~Yes", {"~Ja", "~Sí", "~Oui", "~Sì", "はい(~Y)"}},
    {"~No", {"~Nein", "~No", "~Non", "~No", "いいえ(~N)"}},
    {"~Help", {"~Hilfe", "A~yuda", "Ai~de", "Ai~uto", "ヘルプ(~H)"}},
    {"Enter", {"Eingabe", "Introducir", "Entrer", "Invio", "入力"}},

    // The system menu
    {"~Restore",
     {"~Wiederherstellen", "~Restaurar", "~Restaurer", "~Ripristina", "元のサイズに戻す(~R)"}},
    {"~Move", {"~Verschieben", "~Mover", "~Déplacer", "~Sposta", "移動(~M)"}},
    {"~Size", {"~Größe ändern", "~Tamaño", "~Taille", "~Dimensioni", "サイズ変更(~S)"}},
    {"Mi~nimize", {"Mi~nimieren", "Mi~nimizar", "Réd~uire", "Riduci a ~icona", "最小化(~N)"}},
    {"Ma~ximize", {"Ma~ximieren", "Ma~ximizar", "A~grandir", "In~grandisci", "最大化(~X)"}},
    {"~Hide", {"Aus~blenden", "~Ocultar", "~Masquer", "~Nascondi", "隠す(~H)"}},
    {"~Close\tAlt+F4",
     {"~Schließen\tAlt+F4", "~Cerrar\tAlt+F4", "~Fermer\tAlt+F4", "~Chiudi\tAlt+F4",
      "閉じる(~C)\tAlt+F4"}},
    {"~Window list",
     {"~Fensterliste", "~Lista de ventanas", "~Liste des fenêtres", "~Elenco delle finestre",
      "ウィンドウ一覧(~W)"}},

    // The dialogs for files and fonts
    {"~Apply", {"~Anwenden", "~Aplicar", "~Appliquer", "~Applica", "適用(~A)"}},
    {"Help", {"Hilfe", "Ayuda", "Aide", "Aiuto", "ヘルプ"}},
    {"Open", {"Öffnen", "Abrir", "Ouvrir", "Apri", "開く"}},
    {"Save", {"Speichern", "Guardar", "Enregistrer", "Salva", "保存"}},
    {"Save As",
     {"Speichern unter", "Guardar como", "Enregistrer sous", "Salva con nome", "名前を付けて保存"}},
    {"~Name:", {"~Name:", "~Nombre:", "~Nom :", "~Nome:", "名前(~N):"}},
    {"~Type:", {"~Typ:", "~Tipo:", "~Type :", "~Tipo:", "種類(~T):"}},
    {"All files",
     {"Alle Dateien", "Todos los archivos", "Tous les fichiers", "Tutti i file",
      "すべてのファイル"}},
    {"There is no file \"%s\".",
     {"Es gibt keine Datei „%s“.", "No existe el archivo «%s».",
      "Le fichier «\u00A0%s\u00A0» n’existe pas.", "Il file «%s» non esiste.",
      "ファイル「%s」が見つかりません。"}},
    {"The folder \"%s\" can't be read.",
     {"Der Ordner „%s“ kann nicht gelesen werden.", "No se puede leer la carpeta «%s».",
      "Impossible de lire le dossier «\u00A0%s\u00A0».", "Impossibile leggere la cartella «%s».",
      "フォルダー「%s」を読み取れません。"}},
    {"Files not listed: %s. A name such as \"a*\" finds them.",
     {"Nicht gezeigte Dateien: %s. Ein Name wie „a*“ findet sie.",
      "Archivos no mostrados: %s. Un nombre como «a*» los encuentra.",
      "Fichiers non affichés : %s. Un nom comme «\u00A0a*\u00A0» les trouve.",
      "File non elencati: %s. Un nome come «a*» li trova.",
      "表示されていないファイル: %s。「a*」のような名前で探せます。"}},
    {"Font", {"Schriftart", "Fuente", "Police", "Carattere", "フォント"}},
    {"~Font:", {"~Schriftart:", "~Fuente:", "~Police :", "~Carattere:", "フォント(~F):"}},
    {"~Size:", {"~Größe:", "~Tamaño:", "~Taille :", "~Dimensione:", "サイズ(~S):"}},
    {"~Bold", {"~Fett", "~Negrita", "~Gras", "~Grassetto", "太字(~B)"}},
    {"~Italic", {"~Kursiv", "~Cursiva", "~Italique", "C~orsivo", "斜体(~I)"}},
    {"~Underlined", {"~Unterstrichen", "~Subrayado", "~Souligné", "~Sottolineato", "下線(~U)"}},
    {"Stru~ck out", {"~Durchgestrichen", "Tac~hado", "~Barré", "~Barrato", "取り消し線(~C)"}},
    {"Sample", {"Muster", "Muestra", "Exemple", "Esempio", "サンプル"}},
    {"~Reset", {"~Zurücksetzen", "~Restablecer", "~Rétablir", "~Ripristina", "リセット(~R)"}},

    // The help window
    {"~Find:", {"~Suchen:", "~Buscar:", "~Mot :", "~Cerca:", "検索(~F):"}},
    {"~See also", {"Siehe ~auch", "~Véase también", "~Voir aussi", "~Vedi anche", "関連項目(~S)"}},
    {"~Back", {"~Zurück", "~Atrás", "~Retour", "~Indietro", "戻る(~B)"}},
    {"~Contents", {"~Inhalt", "~Contenido", "~Sommaire", "~Sommario", "目次(~C)"}},
    {"~Index", {"Inde~x", "Í~ndice", "~Index", "I~ndice", "索引(~I)"}},
    {"~History", {"~Verlauf", "~Historial", "~Historique", "C~ronologia", "履歴(~H)"}},
    {"~Tutorial", {"~Lehrgang", "~Tutorial", "~Tutoriel", "~Tutorial", "入門(~T)"}},
};
// None lacks the last language.
static_assert(std::ranges::all_of(words, [](auto& word) { return *std::rbegin(word.others); }));

// The result points into the constant table, so it lasts as long as the program and must not be
// freed. The English text must not be null.
const char* wordInUsersLanguage(const char* english)
{
    const std::string_view locale = usersLocale("LC_MESSAGES");
    // "de_AT.UTF-8" and "de@euro" both give "de". Without such a sign the whole name stays, as
    // with "C", which matches no column.
    const std::string_view name = locale.substr(0, locale.find_first_of("_.@"));
    const auto language = std::ranges::find(languages, name) - std::begin(languages);
    const auto word =
        std::ranges::find(words, english, [](const auto& one) { return one.english; });
    // With "fr_FR" and "~Yes" the column is 2 and the result "~Oui". With "en_US" the column is 5,
    // past the end of the row, so the table must not be read.
    const bool isKnown = language < std::ssize(languages) && word != std::end(words);
    return isKnown ? word->others[language] : nullptr;
}
