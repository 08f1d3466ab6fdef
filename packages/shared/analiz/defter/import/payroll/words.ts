// In which words payrolls name their columns. They differ with the program that printed them: figures decide, words confirm.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../../sheets/sheet.ts';

export const GROSS_WAGE =
  /^(?:aylik |toplam )?brut(?: (?:uc|ucret|maas|kazanc|hakedis)(?:i|lar|ler)?)?(?: toplami?)?$|^(?:ucret|maas|kazanc)i? brut$/;
/** Beside what only employers withhold, a month's earnings are a gross wage, too. */
export const EARNED =
  /^(?:aylik |normal |toplam )?(?:ucret|maas|kazanc|hakedis)(?:i|lar|lari)?(?: toplami)?$/;
/** For a whole month; more or less may have been earned. */
export const AGREED_WAGE =
  /^(?:sozlesme|aylik|anlasilan|temel|kok|sabit)\b.*\b(?:ucret\w*|maas\w*|brut|kazanc\w*)/;
/** Not "Net Maliyet", which the state's reliefs leave of a cost. */
export const NET_WAGE =
  /^net\b(?!.*\bmaliyet)|^(?:ele|eline) gecen|^oden(?:en|ecek)(?: (?:net|ucret|maas|tutar)\w*)*$/;
export const WAGE = /\b(?:ucret|maas)(?:i|lar|lari|ler)?$/;
export const STAFF = /^(?:personel|calisan|isci|eleman)/;
/** With those of a workshop. */
export const HANDS = new RegExp(`${STAFF.source}|^(?:usta|kalfa|cirak)`);
export const PERSON = new RegExp(
  `${STAFF.source}|^(?:(?:adi?|isim|ismi)(?: (?:ve )?soy ?(?:adi?|isim|ismi))?|soy ?(?:adi?|isim|ismi)|sicil(?: no)?)$`,
);
/** Nobody but an employer has them beside a wage. */
export const OF_EMPLOYER = /\b(?:s[gs]k|issizlik|damga|isveren)\b/;
/** Nor these beside what was paid to somebody, for whom "SGK" may have paid, too. */
export const OF_WORKER = /^(?:personel|calisan|isci|eleman)|\b(?:isci|isveren|issizlik|damga|prim\w*)\b/;
/** Paid to a worker in money whatever group of columns it stands beside: no premium and no tax is called so. */
export const PAID_TO_WORKER =
  /\b(?:tazminat\w*|kidem|ihbar|ikramiye|mesai|yemek|yol|ulasim|yardim\w*|avans|icra)\b/;
/** What only workers get, and not with each wage. */
export const BESIDE_WAGE = /\b(?:ikramiye|prim|mesai|tazminat)/;
/** Paid with a leaver's last wage; no premiums are paid for it. */
export const SEVERANCE = /\b(?:kidem|ihbar)\b.*\btazminat|\btazminat.*\b(?:kidem|ihbar)\b|^(?:kidem|ihbar)$/;
export const PAID_OF_NET = /\b(?:avans|icra|haciz|kesinti)/;
export const EMPLOYERS = /^(?!.*\bisci\b).*\bisveren\b/;
export const EMPLOYERS_PREMIUM = /^(?!.*\bisci\b).*\b(?:isveren|s[gs]k)\b/;
export const EMPLOYERS_SHARES =
  /^(?!.*\b(?:isci|maliyet\w*)\b).*\b(?:s[gs]k|issizlik|prim\w*) (?:\w+ )*isveren\b|^(?!.*\bmaliyet).*\bisveren (?:s[gs]k|prim|hisse|pay)/;
export const COST = /\bmaliyet/;
export const TOTAL = /\btoplam/;
/** Whose place in the list or how many days stands there is no money. */
export const COUNTED =
  /^(?:sira|s|sicil|personel|kod)(?: (?:no|kodu|numarasi))?$|\b(?:gun|gunu|gunleri|gun sayisi|saat|saati)$/;
export const WHEN = /^(?:yil|gun|tarih)$/;
/** What the state pays of an employer's premiums, also by the number of its law alone; meals and journeys are paid by him, and taxes lowered for the worker. */
export const LOWERS_PREMIUM =
  /^(?!.*\b(?:yol|yemek|ulasim|yakacak|aile|cocuk|kira|egitim|engel\w*|vergi\w*|gv|damga|stopaj)\b).*(?:\b(?:tesvik|indirim|deste[kg]|hazine|devlet)|^(?!20\d\d$)\d{4,5}$)/;
/** "2 puan indirimli", "teşvik sonrası": a premium that is lowered already. */
export const LOWERED = /\b(?:tesvikli|indirimli)\b|\b(?:tesvik|indirim)\w* (?:sonra|haric|dus)/;
/** When somebody was born, hired or left; nobody is paid for it. */
export const DAY_OF_WORKER =
  /\b(?:giris|cikis|basla\w*|ayril\w*|dogum|kidem|sozlesme|kayit|sigorta|ise|isten)\b/;

export const INCOME_TAX =
  /\b(?:gel(?:ir)? v\w*|g ?v(?: ?k)?|stopaj\w*)\b|^(?:kesilen )?vergi(?:si)?(?: kesinti(?:si)?)?$/;
/** What lowers a worker's taxes, or is paid beside his wage; "istisna sonrası" is the tax itself. */
export const EXEMPT = /\b(?:istisna(?!\w* (?:sonra|once|haric|dus))\w*|terkin|muaf\w*|agi|asgari gecim)\b/;
export const OF_STAMP = /\b(?:damga|d ?v)\b/;
/** Bases, sums and what other months had; no part of what was kept back. */
export const NO_PART =
  /\b(?:matrah\w*|kum\w*|devreden|onceki|oran\w*|dilim\w*|toplam\w*|gun\w*|saat\w*|tesvik\w*|istisna\w* once\w*)\b/;
export const PREMIUM = /\b(?:s[gs]k|issizlik)\b/;
/** What tells of a wage's taxes and of what they were reckoned from. */
export const OF_WAGE = [INCOME_TAX, OF_STAMP, EXEMPT, NO_PART, /^(?!.*\bisveren\b).*\bisci\b/];
/** What is to be paid for a worker has his own part in it. */
export const TO_PAY = /^(?:toplam )?odenecek\b|\b(?:sgk|vergi dairesi) (?:ya|ye|na|ne) odenecek\b/;
/** Whether folded headings are those of the state's own list of whom it insures: it has gross wages, and nothing of what is left of them. */
export const isOfInsured = (texts: readonly string[]): boolean =>
  texts.some((text) => /\beksik gun|^prime esas kazanc|^s?pek\b|^hak edilen ucret$/.test(text)) &&
  !texts.some((text) => [OF_EMPLOYER, INCOME_TAX, NET_WAGE].some((one) => one.test(text)));
/** It ends where a wage goes on. */
export const BASE_OF_PREMIUMS = /\b(?:s[gs]k|prim)\w* matrah|\bprime esas\b|^pek\b/;

/** "SGK İşv. Payı (%21,75)" in the words that all payrolls have in common. */
export function spelt(heading: Cell | undefined): string {
  const text = cellText(heading).replace(/\(?% ?\d+(?:[.,]\d+)? ?\)?|\(?\d+(?:[.,]\d+)? ?%\)?/g, ' ');
  return (normalizeImportText(text) || normalizeImportText(heading))
    .replace(/\bisv\b/, 'isveren')
    .replace(/\b(?:iss|issz|isz)\b/, 'issizlik')
    .replace(/\b(gv|dv|vergisi) ist\b/, '$1 istisna')
    .replace(/\bssk\b/, 'sgk');
}
