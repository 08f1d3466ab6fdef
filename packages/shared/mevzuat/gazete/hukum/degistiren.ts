// Which sentences amend another text.
import { foldChars } from '../../../text/folding.ts';
import type { GazeteOgeTuru } from '../belge/turler.ts';
import { bosluk } from '../belge/yazim.ts';
import { FIIL_DESENI, fiilTuru } from './fiiller.ts';
import { BELOW_LAWS, belgeAtiflari, degisiklikBasligiMi, isMeant, LAWS } from './hedef.ts';

/** "7582 sayılı Kanunun 5 inci maddesiyle 193 sayılı Kanunun …" names who made the change; "… değişik" is a remark. */
const BY_ANOTHER =
  /sayili (?:[^\s,;.]+ ){0,16}?(?:kanun|kararname)(?:un|nin|unun|sinin) (?:(?:ek|gecici|mukerrer) )*\d[^;.]{0,60}? madde(?:si|leri)(?:yle| ile)\b(?! (?:degisik|degistirilen|eklenen|(?:yeniden )?duzenlenen|yururlukten kaldirilan)\b)/;
/** "11500 sayılı Cumhurbaşkanı Kararı ile"; "… ile yürürlüğe konulan Karar" is a text of its own. */
const BY_DECISION =
  /sayili (?:cumhurbaskani|bakanlar kurulu) karari?(?:yla| ile)\b(?! (?:yururluge (?:konul|gir)|degisik|degistirilen|eklenen|belirlenen|tespit edilen))/;
const CHANGES_A_LAW = /\b(?:kanun|kararname)(?:un|nin|unun|sinin) (?:(?:ek|gecici|mukerrer) )*\d/;
const NAMES_ANOTHER_KIND = /\b(?:teblig|yonetmeli[kg]|tuzu[kg]|genelge|karar(?!name)|esas)/;

/**
 * Whether a sentence only tells of a change that another text made: it says which one, or the change is one that such a
 * text can't make.
 */
export function baskasininDegisikligi(sentence: string, tur: GazeteOgeTuru): 'soyluyor' | 'yapamaz' | null {
  if (LAWS.has(tur)) return null;
  const folded = foldChars(bosluk(sentence));
  if (BY_ANOTHER.test(folded)) return 'soyluyor';
  if (!BELOW_LAWS.has(tur)) return null;
  if (BY_DECISION.test(folded)) return 'soyluyor';
  const named = belgeAtiflari(bosluk(sentence), new Map()).filter(isMeant);
  const isLaws = named.length
    ? named.every(({ hedef }) => hedef && LAWS.has(hedef.tur))
    : CHANGES_A_LAW.test(folded) && !NAMES_ANOTHER_KIND.test(folded);
  return isLaws ? 'yapamaz' : null;
}

/** Decisions without articles: "… şeklinde değiştirilmesine, … karar verilmiştir." */
const DECIDES =
  /\b(?:degistirilme|eklenme|kaldirilma|cikarilma|ilga edilme|yeniden (?:duzenlenme|belirlenme|tespit edilme))s[iı]n[ae]\b(?! (?:dair|iliskin)\b).*\bkarar (?:verilmis|alinmis)tir\b/;
/** The rate, amount or span of an article; a span of something else is prolonged every day. */
const SETS_ANEW =
  /\bmadde(?:si|leri)n(?:in|de|deki|e)\b.*\b(?:indir|artir|yukselt|uzat)ilm[ae]s[iı]n[ae]\b(?! (?:dair|iliskin)\b).*\bkarar (?:verilmis|alinmis)tir\b/;
const CHANGES = new RegExp(`${FIIL_DESENI.source}(?<=tir)`);

const KINDS = '(?:Kanun|Kararname|Karar|Yönetmeli[kğ]|Tüzü[kğ]|Tebliğ|Genelge|Esas)';
/** "Aynı Kararın", "Devlet Yardımları Hakkında Kararın", "aşağıdaki tebliğler"; "bu Kararın" is the sentence's own text. */
const NAMES_TEXT = new RegExp(
  `(?:[Aa]şağıda|[Ee]kli|yer alan|belirtilen).{0,40} (?:kanun|kararname|karar|yönetmelik|tüzük|tebliğ|genelge)l[ae]r|(?:[Aa]ynı|[Aa]nılan|[Mm]ezk[uû]r|[Ss]öz konusu|[Hh]akkında|[Dd]air|[İi]lişkin|(?!(?:İş)?[Bb]u )(?<!\\p{L})\\p{Lu}\\p{L}+) ${KINDS}`,
  'u',
);

/** "… 21 inci maddesinde yer alan istisna tutarı, 2026 takvim yılında … 58.000 TL olarak tespit edilmiştir." */
const SETS_AMOUNT =
  /\b(?:madde(?:si|leri)n(?:in|de|deki)|kanununda|tabloda|cetvelde|tarifede)\b.* (?:yer al|belirtil)(?=.*\b20\d\d\b).* (?:tutar|had|tarife|miktar|oran|sinir|maktu|harc)[a-z]*\b.*\b(?:tespit edil|belirlen|gosteril)mistir\b/;
/** Longer ones are tables and lists that ran together, over which the pattern would take minutes. */
const LONGEST_SETTING = 2000;
const namesLaw = (text: string): boolean =>
  belgeAtiflari(text, new Map()).some((act) => isMeant(act) && act.hedef && LAWS.has(act.hedef.tur));

/** Whether a communiqué sets an amount that stands in a law anew, which is all that it may change of one. */
export function kanunTutariBelirler(sentence: string, tur: GazeteOgeTuru): boolean {
  const folded = foldChars(bosluk(sentence));
  return (
    BELOW_LAWS.has(tur) &&
    folded.length <= LONGEST_SETTING &&
    SETS_AMOUNT.test(folded) &&
    (CHANGES_A_LAW.test(folded) || namesLaw(bosluk(sentence))) &&
    ![BY_ANOTHER, BY_DECISION].some((pattern) => pattern.test(folded))
  );
}

/**
 * Whether a sentence, without what it quotes, amends another text: it carries a change out and names what it changes, or
 * the title above it does.
 */
export function degistirenCumleMi(sentence: string, tur: GazeteOgeTuru, heading: string): boolean {
  const text = bosluk(sentence);
  const folded = foldChars(text);
  if (kanunTutariBelirler(text, tur)) return true;
  if (![CHANGES, DECIDES, SETS_ANEW].some((pattern) => pattern.test(folded))) return false;
  const isNamed =
    degisiklikBasligiMi(heading) || NAMES_TEXT.test(text) || belgeAtiflari(text, new Map()).some(isMeant);
  return isNamed && !baskasininDegisikligi(text, tur);
}

const PART =
  /\b(?:madde|fikra|ben[dt]|cumle|ibare|paragraf|bolum|kisim|baslik|satir|sira|liste|cetvel|tablo|tarife|ek)[a-z]*(?: metninden)? (?:yururlukten )?kaldirilmis/;
/** "… Tebliği yürürlükten kaldırılmıştır." */
function butunuyleKaldirir(sentence: string): boolean {
  const folded = foldChars(bosluk(sentence));
  const verbs = [...folded.matchAll(new RegExp(FIIL_DESENI, 'g'))];
  return (
    verbs.length > 0 && verbs.every(([, verb = '']) => fiilTuru(verb) === 'kaldirma') && !PART.test(folded)
  );
}

/** Whether a document amends others. A new text that only takes an old one's place doesn't, nor one that sets amounts. */
export const degistirenMi = (heading: string, tur: GazeteOgeTuru, sentences: readonly string[]): boolean =>
  degisiklikBasligiMi(heading) ||
  sentences.some(
    (one) =>
      degistirenCumleMi(one, tur, heading) && !butunuyleKaldirir(one) && !kanunTutariBelirler(one, tur),
  );
