// What the headings of a staff list name, however they are written.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { currenciesIn, foreignCurrencyIn } from '../../../../sheets/money-cell.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';

/** Headings come in the possessive, short or long: each word counts as its plain form, and some say nothing. */
const FORMS: Readonly<Record<string, string>> = {
  brut: 'brutu',
  net: 'neti',
  ad: 'adi isim ismi',
  soyad: 'soyadi soyisim soyismi',
  'ad soyad': 'adsoyad',
  ucret: 'ucreti ucretler ucretleri',
  maas: 'maasi',
  tutar: 'tutari',
  kazanc: 'kazanci kazanclar kazanclari',
  toplam: 'toplami top',
  'hak edilen': 'hakedilen hakedis hakedisi',
  edilen: 'edis edisi',
  gun: 'gunu gunleri',
  calisma: 'calisilan calistigi calismasi cal',
  odeme: 'odemesi odemeler odemeleri',
  prim: 'primi primleri',
  pay: 'hissesi payi kesintisi',
  ikramiye: 'ikramiyesi bonus bonusu',
  avans: 'avansi avanslar avanslari',
  komisyon: 'komisyonu komisyonlari',
  bahsis: 'bahsisi bahsisler',
  mesai: 'mesaisi mesailer',
  'fazla mesai': 'fm',
  saat: 'saati sa',
  kumulatif: 'kum kumule birikimli birikmis',
  devreden: 'onceki devir dev gecmis',
  gelir: 'g gel',
  vergi: 'v ver verg vergisi',
  matrah: 'm mat matrahi',
  'gelir vergi matrah': 'gvm',
  'kumulatif gelir vergi matrah': 'kgvm',
  'gelir vergi': 'gv',
  'damga vergi': 'dv',
  indirim: 'indirimi ind',
  tesvik: 'tesviki',
  engellilik: 'engel engelli sakatlik ozur ozurlu ozurluluk maluliyet',
  derece: 'der derecesi',
  sgk: 'ssk',
  issizlik: 'iss issz issiz',
  tur: 'turu tipi tip sekli sekil cinsi cins',
  birim: 'birimi',
  durum: 'durumu',
  statu: 'statusu status',
  donem: 'donemi',
  tarih: 'tarihi',
  ay: 'ayi',
  yil: 'yili',
  '': 've tl try aylik aylar sayisi personelin calisanin sigortalinin iscinin mi',
};
const PLAIN_WORDS: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(FORMS).flatMap(([plain, forms]) => forms.split(' ').map((form) => [form, plain])),
);

/** Of these a heading may have but the first letters: "Mesai Ücr.", "Gün Say." */
const SHORTENED =
  'ucret maas tutar odeme kazanc toplam matrah ikramiye mesai calisma tarih sayisi kesinti personel kumulatif'.split(
    ' ',
  );
const inFull = (title: string): string =>
  title.replace(/(\p{L}{3,})\./gu, (short, letters: string) => {
    const start = normalizeImportText(letters);
    const [word, another] = start in PLAIN_WORDS ? [] : SHORTENED.filter((one) => one.startsWith(start));
    return word && !another ? `${word} ` : short;
  });

/** "Devreden SGK matrahı" is no income-tax base. */
const CARRIED_PREMIUM_BASE = /^(devreden|devir) .*\b(sgk|ssk|pek|spek|prime esas)\b.*/;

/** An amount in another currency is none of the payroll's. */
export const namesForeignMoney = (cell: Cell): boolean =>
  foreignCurrencyIn(cell) !== null || [...currenciesIn(cellText(cell))].some((code) => code !== 'TRY');

export const plainHeader = (header: Cell): string =>
  namesForeignMoney(header)
    ? ''
    : normalizeImportText(inFull(cellText(header)))
        .replace(CARRIED_PREMIUM_BASE, 'devreden prim matrah')
        .split(' ')
        .flatMap((word) => PLAIN_WORDS[word] ?? word)
        .filter(Boolean)
        .join(' ')
        // "F.M. Tutarı" is overtime, and no tax base.
        .replace(/^f matrah\b/, 'fazla mesai')
        // "İşsizlik Sig. Primi"
        .replace(/\bissizlik sig(orta\w*)?\b/, 'issizlik')
        // "Brüt Gelir"
        .replace(/^brut gelir$/, 'brut kazanc')
        // "K.G.V. Matrahı"
        .replace(/^k (?=((gelir )?vergi )?matrah$)/, 'kumulatif ')
        // "FM (s)"
        .replace(/\b(mesai|fazla calisma) s$/, '$1 saat')
        // "İkramiye Tutarı"
        .replace(/\b(prim|ikramiye|odeme|komisyon|bahsis) tutar$/, '$1')
        .replace(/\b(prim|ikramiye|komisyon|bahsis) odeme$/, '$1')
        .replace(/^bu ay(ki|in)? (?=(.* )?(prim|ikramiye|mesai|komisyon|brut|ucret|gun)$)/, '')
        // "Brüt Prim", "Mesai (Brüt)"
        .replace(/^(?:brut (?=.*\b(?:prim|ikramiye|mesai|komisyon|ek odeme)$))(?!.*\b(sgk|isci)\b)/, '')
        .replace(
          /^((?:.+ )?(?:prim|ikramiye|mesai|komisyon|bahsis|izin|(?:ek|diger) (?:odeme|kazanc))) brut$/,
          '$1',
        )
        // "SGK %14"
        .replace(/^((sgk|issizlik)( isci)?( prim| pay)?) %? ?\d+$/, '$1')
        // It says nothing in "SGK günü"; but "SGK primi" is no bonus, and the "SGK matrahı" not the tax's.
        .replace(/\bsgk (?!.*\b(prim|matrah|pay|isci|statu|tur|durum)$)/, '')
        // "Prim, İkramiye ve Bu Nitelikteki İstihkak", "İkramiye ve Prim"
        .replace(/^(prim ikramiye bu .*|ikramiye prim)$/, 'prim ikramiye')
        // "Maaş (Brüt)"
        .replace(/^(ucret|maas|kazanc|tutar) brut$/, 'brut $1')
        // "Personel adı", "Çalışanın brüt ücreti"; but not "İşçi primi".
        .replace(/^(personel|calisan|sigortali|isci) (?=.)(?!(prim|pay|tur|durum|statu)$)/, '');

/** Paid for the end of a contract: no wage. */
const INDEMNITY =
  /^(brut )?((kidem|ihbar) taz(minati?)?|(kidem ihbar|ihbar kidem)( taz(minati?)?)?)( tutar| odeme)?$/;
export const namesIndemnity = (heading: string): boolean => INDEMNITY.test(heading);

/** Paid back, or paid to a partner or member of the board: no wage either, though a total may hold it. */
const NO_WAGE = /^(harcirah|yolluk|masraf\w*|gider (iade\w*|pusula\w*)|huzur hak(ki)?|temettu|kar pay\w*)\b/;
/** "Yemek (İstisna)": the part of it that bears neither tax nor premiums. */
const EXEMPT = /^(?=.*\b(yemek|yol|ulasim|kres|gida|aile|cocuk)\b).*\b(istisna|muaf)/;
export const namesNoWage = (heading: string): boolean =>
  namesIndemnity(heading) || EXEMPT.test(heading) || NO_WAGE.test(heading);

/** What says whose it is only together with the heading above it: "SGK" over "Matrah, Prim". */
export const OPEN = /^(matrah|prim|kumulatif|kumulatif matrah|toplam|tutar|saat|isci|isveren|pay|isci pay)$/;

/** Under these a "Prim" is paid, not withheld. */
const EARNINGS = /\b(ucret|kazanc|odeme|hak edilen|ek)\b/;

const namesOnlyMonth = (text: string): boolean =>
  normalizeImportText(text)
    .split(' ')
    .every((word) => FOLDED_MONTH_NAMES.includes(word) || /^20\d\d$/.test(word));

/**
 * Headings that take two rows as one. A cell of the lower may be empty; and one above stands for those at its right,
 * too, unless it is the list's title.
 */
export function headingsOf(row: Row, above: Row = []): Cell[] {
  const [only, another] = above.map(cellText).filter(Boolean);
  // "OCAK 2026" may stand in the middle.
  const isTitle = !another && (Boolean(cellText(above[0])) || namesOnlyMonth(only ?? ''));
  let group = '';
  return Array.from({ length: Math.max(row.length, above.length) }, (_, at) => {
    group = cellText(above[at]) || group;
    const own = row[at];
    if (!cellText(own)) return above[at];
    const plain = plainHeader(own);
    const isOpen = OPEN.test(plain) && !(plain === 'prim' && EARNINGS.test(plainHeader(group)));
    return group && !isTitle && isOpen ? `${group} ${cellText(own)}` : own;
  });
}
