import { FOLDED_MONTH_NAMES } from '../text/dates.ts';
import { normalizeForSearch } from '../text/folding.ts';
import { abbreviated, taxesNamedIn, withoutMenu } from './tax-deadline.ts';

/** What is paid at customs, or with a car that is bought, is in no return that asks for money; "Ak Oto KDV" is a client's. */
const AT_PURCHASE =
  /\bgumruk|\bithal|(?:^oto|\b(?:arac|tasit|otomobil)(?:[iı]n|lar\p{L}*)?)(?: al[iı]\p{L}*)? (?:kdv|otv)\b/u;

/**
 * What is paid beside a tax, unless the title says that it pays both: “Vergi dairesi harç ödemesi” pays a fee, a bank's “Vergi
 * resim harç” any tax.
 */
const BESIDE_TAX =
  /\b(?:ceza(?:si|lar|lari)?|i\.?p\.?c|usulsuzlu[kg]\p{L}*|vergi ziyai?|(?:gec\.?|gecikme|pismanlik|tecil) ?(?:zam|zammi|zamlari|faizi?|faizleri)|(?<!\bvergi\W*(?:resim\W*)?(?:ve )?)harc(?:i|lar|lari)?|ecrimisil|(?:ogrenim|katki) kredi\p{L}*)\b(?! (?:dahil|ile|birlikte))/u;

/** "Ekim KDV gecikme zammı", "6183 gec. zammı", "Pişmanlık zammı"; "Kira gecikme faizi" is a landlord's. */
export const namesSurcharge = (text: string): boolean =>
  /^(?!.*\b(?:kira|kredi|fatura|elektrik|aidat)).*\b(?:gec\p{L}*\.?|pismanlik|vergi\p{L}*|kdv|muhtasar) ?(?:zam(?:$|[^\p{L}]|m|l)|faiz)/u.test(
    normalizeForSearch(text),
  );

/** What a title of late interest names beside it: “KDV 10/2026 gecikme zammı” may be the tax and its surcharge in one sum. */
export const withoutSurcharge = (title: string): string =>
  normalizeForSearch(title).replace(/\b(?:gec\.?|gecikme|pismanlik) ?(?:zam\p{L}*|faiz\p{L}*)/gu, '');

/** The duty on a return's own slip, which is paid with its tax: "KDV beyannamesi damga vergisi". */
const OWN_DUTY =
  /(?<=\b(?:kdv ?\d?|muhtasar|gecici vergi|vergisi)(?: beyan\p{L}*)?) damga\p{L}*(?: vergisi)?/gu;

/** "Muhtasar (KDV iadesinden mahsup)" pays the withheld tax with a refund, no VAT. */
const FROM_REFUND = /\b(?:kdv )?(?:iade|alaca[kg])\p{L}* (?=mahsu[pb])/gu;

/** "BORNOVA VD", "VRG THS", in small towns "ELMADAĞ MALMÜDÜRLÜĞÜ"; a "VD HESAP" is one of deposits. */
const TAX_OFFICE =
  /vergi|\bgib\b|\bmaliye(?!t)|\bmal ?mud|gelir idaresi|\bvrg\b|\bv\.? ?d\b(?!\.? ?(?:h(?:es|s)|mev|faiz|tl\b))/;

const TAXES = 'vergi(?:ler\\p{L}*)?';
const PREMIUMS = '(?:s[gs]k|bag[ -]?kur)';
const AND = '(?: ve |[ ,&+/-]+)';
/** "Vergi, SGK ve Bağkur", "SGK + vergi", "Vergi dairesi ve SGK" */
const TAXES_AND_PREMIUMS = new RegExp(
  `\\b(?:${TAXES}(?:${AND}${PREMIUMS})+|(?:${PREMIUMS}${AND})+${TAXES}|vergi (?:dairesi|borc\\p{L}*|odeme\\p{L}*)(?: ve | ?[,&+/] *)${PREMIUMS})\\b`,
  'gu',
);

/**
 * "Geçici vergi ve SGK" tells which tax; beside "Vergi ve SGK" the premiums are no answer. "KDV 1 ve KDV 2" are two returns,
 * though the second one's name holds the first's.
 */
function taxesIn(folded: string): ReadonlySet<string> {
  const taxes = taxesNamedIn(
    folded.replace(TAXES_AND_PREMIUMS, (both, at: number) =>
      taxesNamedIn(folded.slice(0, at)).size ? both : '',
    ),
  );
  const isBoth =
    taxes.has('kdv2') && folded.split(/[+&]|\bve\b/).some((part) => taxesNamedIn(part).has('kdv'));
  return isBoth ? new Set([...taxes, 'kdv']) : taxes;
}

/**
 * The taxes that a payment's title names; none of "Vergi dairesi ödemesi" or "Vergi ve SGK", which pay whatever is due. Null
 * when it pays something else altogether: import VAT, a penalty, late interest or a fee.
 */
export function taxesPaidBy(title: string): ReadonlySet<string> | null {
  const folded = withoutMenu(normalizeForSearch(title)).replace(OWN_DUTY, '').replace(FROM_REFUND, '');
  if (AT_PURCHASE.test(folded)) return null;
  // "Gecikme zammı (KDV)" names the tax for which it is due.
  const parts = folded.replace(/(?<=\b(?:zam|faiz|ceza)\p{L}*) ?\(/gu, ' ').split(/[+,;&()]|\bve\b/);
  const isTax = (part: string) => TAX_OFFICE.test(part) || taxesNamedIn(part).size > 0;
  // "KDV ve muhtasar gecikme zammı" is the interest of both; "KDV ve gecikme zammı" is the tax, too.
  const last = parts.findLastIndex((part) => BESIDE_TAX.test(part) && isTax(part));
  const left = parts.filter((part, index) => index > last && !BESIDE_TAX.test(part));
  if (left.length === parts.length) return taxesIn(folded);
  return left.some(isTax) ? taxesIn(left.join(', ')) : null;
}

export const namesTaxOffice = (text: string): boolean => TAX_OFFICE.test(normalizeForSearch(text));

/** Whether a bank's text tells of a payment to the tax office and names no tax: it may be for any. */
export const paysAnyTax = (text: string): boolean => taxesPaidBy(text)?.size === 0 && namesTaxOffice(text);

/** As an accrual slip has them; banks write them before the months. */
const TAX_CODES: Readonly<Record<string, string>> = {
  '0001': 'yıllık gelir vergisi',
  '0003': 'muhtasar',
  '0010': 'kurumlar vergisi',
  '0015': 'KDV',
  '0032': 'geçici vergi',
  '0033': 'geçici vergi',
  '1047': 'damga vergisi',
  '1048': 'damga vergisi',
  '4017': 'KDV 2',
  '9015': 'KDV 2',
};
const CODE = new RegExp(`\\b(?:${Object.keys(TAX_CODES).join('|')})\\b`);
/** Whether a payment is that of one tax alone, by its code. */
export const hasTaxCode = (text: string): boolean => CODE.test(text);
const codeBefore = (months: string) =>
  new RegExp(
    `(?<!\\d)(${Object.keys(TAX_CODES).join('|')})(\\P{N}{0,30}${months})(?:(20\\d{4})(?!\\d))?`,
    'gu',
  );
const YEAR_AND_MONTH = '20\\d\\d[/.-]?(?:0[1-9]|1[0-2])';
const CODE_AND_MONTHS = codeBefore(YEAR_AND_MONTH);
/** An invoice may have such a number, too. */
const CODE_AND_MONTH_OF_TAX = codeBefore(
  `(?:[Vv][Dd]\\P{N}?\\d{5,6}\\P{N}{1,9})?(?:${YEAR_AND_MONTH}|(?:0[1-9]|1[0-2])[/.-]20\\d\\d)`,
);

/** “VRG THS 0015 202610”, “0015-202610202610”, “E-Vergi 0015 10/2026”: a bank's text with the name of the tax whose code and months it has. */
export const withNamedTax = (text: string): string =>
  text.replace(
    namesTaxOffice(text) ? CODE_AND_MONTH_OF_TAX : CODE_AND_MONTHS,
    (_, code: string, months: string, last?: string) => {
      const named = taxesNamedIn(text).size ? code : ` ${TAX_CODES[code]} `;
      return `${named}${months}${last ? `-${last}` : ''}`;
    },
  );

/** Whether a text names a tax, or the tax office alone. */
export const concernsTax = (text: string): boolean => taxesNamedIn(text).size > 0 || paysAnyTax(text);

const WHOM =
  '(?:kira|personel|isci|calisan|maas|ucret\\p{L}*|serbest meslek|huzur hakki|(?:orta[kg]\\p{L}* )?kar pay\\p{L}*|temettu)';
const OF_WHOM = new RegExp(
  `\\b${WHOM}(?:(?: ve|,) ${WHOM})* (?=stopaj|(?:gelir\\p{L}* )*vergi|kesilen)`,
  'gu',
);
/** "KDV (gecikme zammı dahil)", "KDV (damga dahil)" */
const WITH_SURCHARGE = /(?<=\b(?:zam|faiz|ceza|damga)\p{L}*(?: vergisi)?)(?: (?:dahil|ile|birlikte)\b)+/gu;
/** "SGK primi kredi kartıyla", "Muhtasar (banka)"; "Mart internet KDV" is that of a bill. */
const BY_WHAT_MEANS =
  /(?<=\p{L}.*)\b(?:(?:(?:orta[kg]|sirket|firma)\p{L}* )?(?:kredi kart|hesa[bp])|otomatik|talimat|(?:\p{L}+ )?banka|internet|havale|eft\b|nakit|elden|pesin)\p{L}*(?: ile\b)?(?!.*\b(?:kdv|bsmv))/gu;
/** "Konak Vergi Dairesi KDV", "Marmara Kurumlar V.D." */
const OFFICE_BY_NAME = /\p{L}+ (?:kurumlar |mukellefler |ihtisas )?(?:vergi dairesi|v\.? ?d\b\.?)/gu;
/** What a text names beside the tax office, which may be called like any company. */
export const withoutTaxOffice = (text: string): string =>
  normalizeForSearch(text).replace(OFFICE_BY_NAME, ' ');
/** "MTV 34 ABC 123", "Ofis ve depo emlak vergisi" */
const OWNED =
  /\b(?:\d{2} ?(?!mtv)\p{L}{1,3} ?\d{2,5}|ofis|depo|fabrika|arsa|daire|ev|binek|ticari|otomobil|kamyon|kamyonet|minibus|cekici|motosiklet)\b(?! kdv)/gu;
/** "Kalan tutar + KDV" pays a supplier his price and its VAT. */
const UNDER_VAT = /^[^+]+(?=\+ ?kdv)/;
/** For whom or what a tax is paid: "Kapıcı SGK primi", "Dükkân emlak vergisi". */
const PAID_FOR =
  'personel|isci|calisan|eleman|kapici|bekci|gorevli|sekreter|sofor|garson|cirak|kalfa|stajyer|apartman|bina|isyeri|dukkan|magaza|sube|buro';
const TAX_WORD = new RegExp(
  `^(?:${PAID_FOR}|mahsu[pb]|kdv\\d?|katma|deger|muhtasar|muhsgk|stopaj|gecici|kurumlar|kurum$|gelir|[gk]v|v$|asgari$|kesinti|kesilen$|gmsi|gayrimenkul|sermaye|irad|veraset|intikal|emlak|damga|sgk|ssk|bag$|kur$|bagkur|prim|isveren|mtv|motorlu|tasit|arac$|otv|ozel$|tuketim|bsmv|konaklama|turizm|pay[iı]?$|cevre|temizlik|ctv$|gekap|hizmet|vergi|tevkifat|sorumlu|sifat|dairesi|gib|maliye$|beyan|bildirge|tahakkuk|borc|taksi[td]|donem|ceyrek|ode(?:me|n|ye)|tahsil|yatiril|duzelt|fark|tahmin|toplam$|tamam[iı]$|eksik$|geri$|kalan|bakiye|kis[iı]?m|yar[iı](?:s[iı])?$|gecen$|kapa(?:ma|t)|fazla$|pismanl|parca$|mukerrer$|tum$|4[abc]$|kisi$|ek$|gec$|gecik|zam(?:$|m|l)|faiz(?:l?i|iyle)?$|ceza(?:l|s)|fisi?$|tutar|tl$|vades[iı]$|vadeli$|son$|gun(?:u|leri)?$|i{1,3}$|iv$|uc$|ilk$|birinci|ikinci|ay(?:[iı]n?(?:a|[iı]n)?)?$|aylik|ait$|icin$|tecil|ertelen|yapilandir|yapildi$|yil[iı]?$|yillik|ve$|nolu$|n[oiu]$|lu$|s[iu]$|n[iu]n$|[cq]?\\d+$|${FOLDED_MONTH_NAMES.join('|')})`,
);

/** Whether a word tells of a tax, what is paid of it or for when, and so is nobody's name. */
export const isTaxWord = (word: string): boolean => TAX_WORD.test(word);

const OF_PERIOD = new RegExp(
  `\\b(?:(?:${FOLDED_MONTH_NAMES.join('|')})|20\\d{2} \\d{1,2}|\\d{1,2} 20\\d{2})\\b`,
);
/** What is paid beside a tax or because of it, and whom an office pays it for: "Eylül KDV ve kira", "Eylül KDV danışmanlığı". */
const SOMETHING_ELSE =
  /^\W*(?:[+,;&/]|ve\b)|\b(?:danisman|musavir|sigorta|kasko|police|komisyon|ucret|hizmet|iade|al[iı]m|musteri|mukellef(?! ode)|yansit|avukat|dava|rapor|noter|muayene|kredi(?! kart)|kira|maas|dahil|haric|fatura|yazilim|egitim|itiraz|teminat)/u;

/** "Eylül KDV kasadan", "KDV (Eylül) dekont 1234": a month's tax is named whole, what follows tells how it was paid. */
function namesMonthFirst(folded: string): boolean {
  const words = [...folded.matchAll(/[\p{L}\p{N}]+/gu)];
  const end = words.findIndex(([word]) => word === 've' || !TAX_WORD.test(word));
  const last = words[end - 1];
  if (!last) return false;
  const named = words
    .slice(0, end)
    .map(([word]) => word)
    .join(' ');
  const rest = folded.slice(last.index + last[0].length);
  return OF_PERIOD.test(named) && taxesNamedIn(named).size > 0 && !SOMETHING_ELSE.test(rest);
}

/** They name taxes of their own; before VAT they tell what was bought: "Hizmet farkı KDV", "Kur farkı KDV". */
const BOUGHT = new RegExp(
  `\\b(?:${PAID_FOR}|hizmet|temizlik|konaklama|turizm|kur fark|emlak|tasit|arac\\b|gayrimenkul).* kdv`,
);

const isVatOfPurchase = (folded: string): boolean =>
  folded
    .split(/[+,;&/]|\bve\b/)
    .some((part) => [...taxesNamedIn(part)].join() === 'kdv' && !TAX_OFFICE.test(part) && BOUGHT.test(part));

const SOCIAL_SECURITY = /\bsosyal guvenlik(?: (?:kurum|merkez|il mudurlu)\p{L}*|$)/u;

/** Who collects taxes and premiums, by his name: no “Vergi Kırtasiye”, nor “Ege Vergi Danışmanlık”. */
export const isTaxCollector = (party: string): boolean =>
  /\bvergi(?:ler\p{L}*|si)?(?= ?(?:$|[^\p{L} ]|d\b|dai|idare|mu?d|baskan|tahsil|ode))|\bgib\b|gelir idaresi|maliye(?!t)|\bmal ?mudurlu|\bsgk\b|\bvd\.?$/u.test(
    abbreviated(normalizeForSearch(party).replace(SOCIAL_SECURITY, 'sgk')),
  );

/** Taxes on what one owns also name it: "Fabrika emlak vergisi", "Kamyonet MTV". Nobody sells them, as goods with their VAT. */
const ON_PROPERTY =
  /^(?!.*(?:(?:[+,;&/]|\bve\b)(?! ?2[. ]*taksi[td])|\b(?:danisman|sigorta|kasko|police|komisyon|ucret|hizmet|iade|al[iı]m|musteri|mukellef|yansit|avukat|dava|rapor|noter|muayene|kredi(?! kart))|\bkira\b)).*(?:\bmtv\b|\b(?:tasit(?:lar)?|arac|emlak|cevre temizlik) vergi)/u;

/** What stands on the ground is taxed by the municipality. */
const OF_MUNICIPALITY = ['emlakvergisi', 'cevretemizlikvergisi'];
const collects = (party: string, taxes: ReadonlySet<string>): boolean =>
  isTaxCollector(party) ||
  (/\bbelediye/.test(normalizeForSearch(party)) &&
    taxes.size > 0 &&
    [...taxes].every((tax) => OF_MUNICIPALITY.includes(tax)));

const wordsOf = (folded: string) => folded.split(/[^\p{L}\p{N}]+/u).filter(Boolean);

/**
 * Whether a planned payment is one to the tax office, of whichever kind it was entered: its title says nothing but taxes, as
 * "Şubat KDV ödemesi". A supplier may be paid the VAT of his invoice.
 */
export function isTaxPayment({
  title,
  counterparty,
  payer = '',
}: {
  title: string;
  counterparty: string | null;
  /** An office that pays for its clients writes whose tax it is. */
  payer?: string;
}): boolean {
  const taxes = taxesPaidBy(title);
  if (!taxes || (counterparty && !collects(counterparty, taxes))) return false;
  if (ON_PROPERTY.test(normalizeForSearch(title))) return true;
  const owned = taxes.has('mtv') || taxes.has('emlakvergisi') ? [OWNED] : [];
  const folded = [OF_WHOM, WITH_SURCHARGE, FROM_REFUND, BY_WHAT_MEANS, ...owned].reduce(
    (text, beside) => text.replace(beside, ''),
    abbreviated(
      normalizeForSearch(title).replace(OFFICE_BY_NAME, 'vergi dairesi').replace(SOCIAL_SECURITY, 'sgk'),
    ),
  );
  const [price] = UNDER_VAT.exec(folded) ?? [];
  if (price && !TAX_OFFICE.test(price) && !taxesNamedIn(price).size) return false;
  const own = wordsOf(abbreviated(normalizeForSearch(payer)));
  const words = wordsOf(folded);
  const others = words.filter((word) => !TAX_WORD.test(word));
  // "Demir Çelik KDV" may be the VAT of what “Yıldız Demir Çelik” bought.
  const namesPayer = words.some((word) => word === own[0]);
  if (!namesPayer && isVatOfPurchase(folded)) return false;
  return (
    (taxes.size > 0 || TAX_OFFICE.test(folded)) &&
    (!others.length ||
      namesMonthFirst(folded) ||
      (namesPayer && others.every((word) => own.some((one) => one.startsWith(word)))))
  );
}
