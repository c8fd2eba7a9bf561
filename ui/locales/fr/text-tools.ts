/*
 * Holds the French texts of the tools that change text in many tags at once: find and replace,
 * change of case, conversion to ASCII and removal of addresses. The keys that begin with
 * `text-tools` are the frame shared by the tools, which leads from preview to selection to
 * applying. The others describe one tool and its options. Apostrophes are typographic throughout,
 * and new texts should keep to that: a straight one directly before a brace begins quoted text in
 * ICU, so "l'{field}" would print the braces instead of the value.
 */
import type english from '../en/text-tools';

/**
 * `apply` needs its `=0` branch because French counts 0 as `one`, which would give "Appliquer 0
 * modification". An exact match goes before the plural forms. The three results take
 * `successCount` and `failedCount`, not `count`: 5 and 1 make `applied-info` read "Mise à jour de
 * 5 tags, 1 échec". `hint` quotes the label in `preview`, so change both together. The names of
 * the cases are written in the case they stand for, so "minuscules" keeps its small first letter.
 * `{example}` is a value, which keeps the sample domain out of the translation.
 */
export default {
  'text-tools.desktop-only': 'Les outils de texte ne sont disponibles que dans l’application de bureau.',
  'text-tools.check-all': 'Tout cocher',
  'text-tools.uncheck-all': 'Tout décocher',
  'text-tools.search': 'Rechercher dans les résultats',
  'text-tools.preview': 'Aperçu des modifications',
  'text-tools.scanning': 'Analyse en cours...',
  'text-tools.apply':
    '{count, plural, =0 {Appliquer les modifications} one {Appliquer # modification} other {Appliquer # modifications}}',
  'text-tools.applying': 'Application en cours...',
  'text-tools.hint':
    'Cliquez sur « Aperçu des modifications » pour chercher les morceaux concernés dans votre bibliothèque.',
  'text-tools.nothing-found': 'Rien ne changerait dans votre bibliothèque.',
  'text-tools.results': 'Aperçu',
  'text-tools.matches': '{count, plural, one {# résultat} other {# résultats}}',
  'text-tools.select-all': 'Tout sélectionner',
  'text-tools.deselect-all': 'Tout désélectionner',
  'text-tools.select': 'Sélectionner la modification',
  'text-tools.field': 'Champ',
  'text-tools.current-value': 'Valeur actuelle',
  'text-tools.new-value': 'Nouvelle valeur',
  'text-tools.preview-failed': 'L’aperçu n’a pas pu être créé',
  'text-tools.apply-failed': 'Les modifications n’ont pas pu être appliquées',
  'text-tools.applied-success': 'Mise à jour de {successCount, plural, one {# tag} other {# tags}}',
  'text-tools.applied-error': '{failedCount, plural, one {# modification a échoué} other {# modifications ont échoué}}',
  'text-tools.applied-info':
    'Mise à jour de {successCount, plural, one {# tag} other {# tags}}, {failedCount, plural, one {# échec} other {# échecs}}',

  'find-replace.description':
    'Cherchez un texte dans les métadonnées de votre musique et remplacez-le par un autre : pour corriger des fautes, unifier les mentions d’invités ou nettoyer les tags.',
  'find-replace.fields': 'Rechercher et remplacer dans les champs cochés',
  'find-replace.find': 'Rechercher',
  'find-replace.replace': 'Remplacer par',
  'find-replace.caseSensitive': 'Respecter la casse',
  'find-replace.wholeWord': 'Mot entier',
  'find-replace.removeEmptyBrackets': 'Retirer les parenthèses vides',

  'change-case.description':
    'Unifiez la casse de vos métadonnées. « Title Case » met une majuscule à chaque mot, sauf aux petits mots anglais (in, the, of), et respecte les abréviations comme DJ, MC, EP et LP.',
  'change-case.fields': 'Changer la casse dans les champs cochés',
  'change-case.mode': 'Nouvelle casse',
  'change-case.examples': 'Exemples :',
  'change-case.uppercase': 'MAJUSCULES',
  'change-case.uppercase.description': 'Écrit tout en majuscules',
  'change-case.lowercase': 'minuscules',
  'change-case.lowercase.description': 'Écrit tout en minuscules',
  'change-case.titlecase': 'Title Case',
  'change-case.titlecase.description': 'Une majuscule à chaque mot, les petits mots en minuscules, DJ/MC/EP inchangés',

  'convert-characters.description':
    'Remplacez les caractères accentués et spéciaux par leurs équivalents ASCII. Indispensable à certains logiciels, CDJ et contrôleurs qui affichent mal des caractères comme é, ñ ou ü.',
  'convert-characters.fields': 'Convertir les caractères spéciaux en ASCII dans les champs cochés',
  'convert-characters.explanation':
    'Convertit les caractères accentués et spéciaux en leurs équivalents ASCII. Utile là où un logiciel DJ les affiche mal.',
  'convert-characters.enabled': '{count} conversions sur {total} activées',

  'strip-urls.description':
    'Trouvez et retirez les adresses de sites et d’e-mail glissées dans vos métadonnées, fréquentes dans les morceaux venus de services promotionnels ou de sites de labels.',
  'strip-urls.fields': 'Rechercher des adresses dans les champs cochés',
  'strip-urls.detects':
    'Reconnaît les adresses de sites (http://, https://, www., domaines seuls comme {example}) et tous les domaines courants.',
  'strip-urls.mode': 'Que retirer',
  'strip-urls.remove-url': 'Seulement l’adresse',
  'strip-urls.remove-url.description':
    'Retire les adresses (e-mail aussi si l’option est cochée) et garde le reste du tag, sans la ponctuation restée seule comme () ou |.',
  'strip-urls.clear-tag': 'Le tag entier',
  'strip-urls.clear-tag.description': 'Vide le tag entier dès qu’il contient une adresse',
  'strip-urls.emails': 'Retirer aussi les adresses e-mail',
} satisfies Record<keyof typeof english, string>;
