// Whom a row of a staff list concerns: whether he is paid in the month, how, and which premiums are his.
import { parseImportCurrency } from '../../../../banka/liste/cells.ts';
import { monthKey, monthOf } from '../../../../dates/months.ts';
import { daysHeld, holdsIn, monthSpan } from '../../../../dates/span.ts';
import { isTicked, normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { currencyCalled } from '../../../../sheets/money-cell.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, formatDateTR, MONTH_NAMES } from '../../../../text/dates.ts';
import type { ExemptWork } from '../../../kinds.ts';
import { enteredDate, HAS_LEFT } from '../../../uygunluk/employee-cells.ts';
import { paidWithoutWage } from '../columns/extras.ts';
import { paysAsPensioner } from '../columns/withheld.ts';
import { withMonthInFull } from '../sheet/month-names.ts';
import { DAY, IS_REMARK, LONGEST_REMARK, remarkedDay } from './remarks.ts';

/** What a cell says of somebody, whatever its heading. */
type Trait =
  | 'ordinary'
  | 'pensioner'
  /** Premiums of a kind that the payroll doesn't calculate. */
  | 'special'
  | 'monthly'
  | 'net'
  /** By the day, the hour or the piece. */
  | 'byTime'
  | 'foreign'
  | 'left'
  /** Employed, but without pay. */
  | 'away';

const WORDS: readonly (readonly [Trait, RegExp])[] = [
  [
    'ordinary',
    /\b(emekli|sgdp) (degil|olmayan)|^(normal|(tum|butun) (sigorta )?kol(lari?|lar)?( tabi)?|4 ?(1 )?a|sigortali|zorunlu|hizmet akdi)$/,
  ],
  [
    'pensioner',
    /^((calisan )?emekli|emekli calisan|sgdp( ?li)?|emekli sgdp|sgdp emekli|emekli (personel|isci|eleman)|emekliligi var|(?!(es|esi|baba|babasi|anne|annesi|henuz|yakinda)\b)\w+ emekli(si)?)$|\bdestek prim|^belge 0*2$|\bemekli oldu\b(?!.*\b(ayrildi|cikti|cikis)\b)/,
  ],
  [
    'special',
    /^((aday )?cirak|stajy?er|kursiyer|bursiyer)\b|\b(stajy?eri|mesem|iep|isbasi egitim\w*|huzur hakki)\b|^(freelance\w*|serbest calisan|fatura(li|si)?|(serbest )?(meslek )?makbuz(u|lu)?|(taseron|alt isveren)( (personel|isci|eleman|calisan)\w*)?)$|^(staj|4 ?(1 )?[bc]|bag ?kur(lu)?|emekli sandigi|sigortasiz|((sirket|firma) )?(ortak|ortagi)|belge 0*([3-9]|[1-9]\d+))$|^(?!.*\b(yok|degil|bitti|doldu)\b).*\b((sgk|ssk|sigorta|prim)( prim\w*)?( \w+dan| \w+den)? muaf\w*|sosyal guvenlik sozlesme\w*)/,
  ],
  ['net', /^nettir$|^(aylik )?net(ten)?( (ucret|maas|anlasma)(li|t[iu]r)?)?$|^(gunluk|saatlik) net$/],
  [
    'byTime',
    /^(gunluk|gundelik|gunlukcu|yevmiye(li)?|saatlik|((iki|2) )?haftalik|15 gunluk|parca basi|goturu|akort)( (ucret(li)?|maas|brut))?$/,
  ],
  [
    'monthly',
    /^(brut(ten)?|aylik|ay|maktu|sabit|(aylik|maktu|sabit) (brut|ucret(li)?|maas)|brut (aylik|ucret|maas))$/,
  ],
  ['foreign', /^(eur|euro|avro|usd|(abd |amerikan )?dolari?|gbp|(ingiliz )?sterlini?)$/],
  [
    'away',
    /^((ucretsiz|dogum|analik) (izin(de|li)?|izni(nde)?|rapor\w*)|asker(de|lik(te)?|e gitti)|tutuklu|((is )?(sozlesme(si)?|akdi) |(sezon|mevsim|kis)\w* )?aski(da|si(nda)?|ya alindi)?|(ise|henuz|daha) (ise )?baslamadi)$/,
  ],
  ['left', HAS_LEFT],
];

export const traitOfWord = (text: string): Trait | undefined =>
  WORDS.find(([, words]) => words.test(text))?.[0];

const ASIDE = /[()/,;]| [-–] /;
/** Beside something else these count, too: "Bekçi (emekli)", "Usta - SGDP". */
const SAID_ASIDE: readonly (Trait | undefined)[] = ['pensioner', 'special', 'net', 'left', 'away'];
const traitAside = (cell: Cell): Trait | undefined => {
  const parts = cellText(cell).split(ASIDE);
  const traits = parts.length > 1 ? parts.map((part) => traitOfWord(normalizeImportText(part))) : [];
  return traits.find((trait) => SAID_ASIDE.includes(trait));
};

/** A column of its own may be for those of one kind: "Stajyer", "02 belge türü". */
function traitOfHeading(title: Cell): Trait | undefined {
  const text = normalizeImportText(title).replace(/ (mi|mu)$/, '');
  const [, before, after] = /^(\d+) belge\b|\bbelge (?:tur\w* )?(?:kod\w* )?(\d+)$/.exec(text) ?? [];
  const trait = traitOfWord((before ?? after) ? `belge ${before ?? after}` : text);
  return SAID_ASIDE.includes(trait) ? trait : undefined;
}

/** Headings below which a code, a yes or a part of a text says it, too. */
const TOPICS = {
  document: /^belge( tur)?( kod\w*)?$|^belge tur no$/,
  pension:
    /^(emekli|sgdp|emekli sgdp|emekli normal|emeklilik( durum)?|emekli(lik)? (tarih|maas|aylig\w*))( (e h|evet hayir))?$/,
  insurance: /^(sgk |sosyal guvenlik |sigorta(lilik|li)? )(statu|tur|durum|kolu)$|^statu$/,
  pay: /^(ucret|maas|ucret odeme) (tur|birim|esas[i]?|periyo[dt]u?)$|^(net brut|brut net|n b|b n)$/,
  active: /^(aktif( pasif)?|(calisma )?durum|(halen |hala )?calisiyor( mu)?)$/,
  currency: /^((ucret|maas) )?(para (birim|tur)|doviz( tur)?|pb)$/,
  exit: /^(?!.*\bgiris\b).*\b(cikis|ayrilis|ayrilma|fesih)\b(?!.*\b(neden|kod|sebep|saat|aciklama))/,
  hire: /^((ise|isyeri|sigorta) )?(giris|baslama|baslangic)( tarih)?$/,
  rehire: /^(tekrar|yeniden|ikinci|2) (ise )?(giris|baslama)( tarih)?$/,
  month: /^((bordro|ucret|tahakkuk|hizmet|ait oldugu) )?(ay|donem|yil ay|ay yil)$/,
  year: /^((bordro|ucret|tahakkuk|hizmet|ait oldugu) )?yil$/,
} satisfies Record<string, RegExp>;
type Topic = keyof typeof TOPICS;
/** Below them stand days. */
const DAYS: readonly (Topic | undefined)[] = ['hire', 'rehire', 'exit'];

/** However a list shortens them: "Giriş Tar.", "İşe Alım", "Son İş Günü". Only above dates, and only where no surer heading is. */
const DAYS_NAMED = {
  hire: /\b(giris\w*|gir|grs|isbasi|alim\w*|alin\w*|start|hire|g tar\w*)\b|^((ise?|calisma\w*|sgk|sigorta|sezon|istihdam) )*(basla\w*|bas|basi)( tar\w*)?$/,
  exit: /\b(cikis\w*|cik|cks|cikar\w*|ayril\w*|ayr|istifa|fesih|vefat|son (calisma |is )?gun\w*|end|c tar\w*)\b|^((is|calisma\w*|sgk|sigorta|sezon|istihdam) )*(bitis\w*|sonu)( tar\w*)?$/,
};
const OTHER_DAY =
  /\b(izi?n\w*|rapor\w*|asker\w*|deneme|zam\w*|artis|dogum|egitim|belge|vize|sozlesme\w*|gorev\w*|proje|kurs|ilan|onay|bildir\w*|police|kredi|sube\w*|birim\w*|bolum\w*|departman\w*|pozisyon\w*|unvan\w*|kadro\w*|nakil)\b/;

/** Below them it stands who draws a pension. */
const PENSIONS: readonly Topic[] = ['document', 'pension', 'insurance'];

const DAY_AND_MONTH = new RegExp(`^\\d{1,2} (${FOLDED_MONTH_NAMES.join('|')})$`);

const isDay = (cell: Cell): boolean => readDate(cell) !== null;

const FIRST_SERIAL = 20_000;
const LAST_SERIAL = 70_000;
const MS_OF_DAY = 86_400_000;
/** A workbook's day without its format is the number of days since the end of 1899. */
function dayOfSerial(cell: Cell): Cell {
  const serial = typeof cell === 'string' && /^\d{5}$/.test(cell) ? Number(cell) : cell;
  if (typeof serial !== 'number' || serial < FIRST_SERIAL || serial > LAST_SERIAL) return cell;
  return new Date(Date.UTC(1899, 11, 30) + Math.floor(serial) * MS_OF_DAY).toISOString().slice(0, 10);
}

/** The columns of dates whose headings name the day when somebody came or went. */
function daysNamed(titles: readonly Cell[], rows: readonly Row[], topics: readonly (Topic | undefined)[]) {
  const found = [...topics];
  for (const topic of ['hire', 'exit'] as const) {
    if (topics.includes(topic)) continue;
    const column = titles.findIndex((title, at) => {
      const name = normalizeImportText(title);
      const cells = rows.map((row) => row[at] ?? null).filter((cell) => cellText(cell));
      const isNamed = !found[at] && DAYS_NAMED[topic].test(name) && !OTHER_DAY.test(name);
      // Amounts look like a workbook's days, but not below "Çık. Tar."
      const areDays = cells.some(isDay) || /\btar(ih\w*)?\b/.test(name) ? cells.map(dayOfSerial) : cells;
      return isNamed && areDays.filter(isDay).length * 2 > cells.length;
    });
    if (column >= 0) found[column] = topic;
  }
  return found;
}

const INSURED = /^(sgk|sigorta|bordro(ya|da)?)( (kaydi|bildirimi|girisi|var mi|dahil))*( mi)?$/;

const TOPIC_NAMES = Object.keys(TOPICS) as Topic[];
/** Here a word that means nothing to us may still change somebody's pay. */
const MUST_BE_UNDERSTOOD: readonly (Topic | undefined)[] = [
  'document',
  'pension',
  'insurance',
  'pay',
  'active',
];

/** It changes no premium; which degree it is, is read from any column. */
const SAYS_DISABLED = /\b(engelli|sakat)\b/;

/** Of a status that says no more than that somebody works. */
const IS_THERE =
  /^(a|aktif|calisiyor|calisan|calismakta|devam( ediyor)?|izinli|yillik izin(de|li)?|rapor(lu)?|deneme( sureli| suresi\w*)?|tam zamanli|yari zamanli|yeni|hesaplandi)\b/;

const NO_EMPLOYMENT = 'izi?n|rapor|kurs|okul|cocu[gk]|egitim|vardiya|gorev|avans';
const HIRED = new RegExp(`^(?!.*\\b(${NO_EMPLOYMENT})).*\\b(giris|girdi|alindi|basladi|baslama)\\b`);
const LEFT = new RegExp(
  `^(?!.*\\b(${NO_EMPLOYMENT})).*\\b(cikis|cikti|cikarildi|ayrildi|ayrilis|istifa( etti)?|feshedildi)\\b`,
);

/** Lists may also tell of the employee's family. */
const FAMILY =
  /^(es(i|inin)?|baba(si|sinin)?|anne(si|sinin)?|cocu[kg]\w*|kardes\w*|kayin\w*|dede\w*|oglu|kizi|yakini|aile|medeni|veli)\b/;

/** Of whatever its heading names: "Teşvik: Pasif", "Cumartesi: Çalışmıyor". */
const STATE = /^(pasif|passive|inactive|calismiyor)$/;
const OF_EMPLOYMENT =
  /^(?:(?:personel\w*|calisan\w*|isci\w*|eleman\w*|employ\w*|sicil|kart|kayit|istihdam|is|hizmet|gorev\w*|unvan\w*|pozisyon\w*|departman\w*|bolum\w*|birim\w*|sube\w*|sgk|sigorta|bordro|son|guncel|mevcut|kullanim|halen|hala)(?: |$))*(?:$|durum|statu|status|aktif|pasif|active|calis|tip|tur|grup|grub)/;

/** What else than his work somebody may have left: "BES: Ayrıldı", "Sendika üyeliğinden istifa etti". */
const ELSE =
  'bes|oks|otomatik katilim\\w*|bireysel emeklilik\\w*|(?:grup|ozel) emeklilik\\w*|emeklilik (?:plan|sistem)\\w*|tamamlayici|(?:ozel|hayat) (?:saglik|sigorta)\\w*|sendika\\w*|uye\\w*|kooperatif\\w*|kulu[bp]\\w*|sandi[kg]\\w*|lojman\\w*|ikinci';
/** Whoever left a school or the service by a remark may have worked there. */
const HEADS_ELSE = new RegExp(
  `\\b(?:${ELSE}|bireysel|servis\\w*|yemek\\w*|egitim\\w*|okul\\w*|kurs\\w*|icra\\w*|onceki)\\b`,
);
const LEFT_ELSE = new RegExp(`\\b(?:${ELSE})(?: ?[dt][ae]n| \\w+[dt][ae]n)? (?:ayril|cik|istifa)`);
const LEFT_WORK = /\bisten\b/;

/** Of several employers only the one who pays most exempts the minimum wage (GVK md. 23/18). */
const SECOND_EMPLOYER = /^(?!.*\b(degil|ayrildi|bitti)\b).*\b(ikinci|2) isveren\w*/;
const EXEMPTION = /\b(asgari ucret|agi)\b.*\bistisna/;
const EXEMPT_ELSEWHERE =
  /\bistisna\w* (yok|uygulanma(z|yacak|sin)|(diger|baska|ana|ilk|birinci) (isveren|isyeri|isyerin)\w*)\b/;

/** "Vergiden istisna: Evet" */
const TAX_EXEMPT = /^(gelir )?vergi(si|den|sinden)? (istisna|muaf)\w*$/;
/** Who works for a household or the owners of flats (GVK md. 23/6). */
const IN_HOUSEHOLD = /^ev (?:hizmetlisi|hizmetcisi|iscisi|isleri gorevlisi)$|^dadi$/;
const DOORMAN = /^(?:(?:apartman|bina|konut|mesken|site) )?kapici(?:si)?$|^apartman gorevlisi$/;

/** Of who works for such a management these do a household's work, its guards and technicians don't. */
const FOR_FLATS = /^(?:(?:site|bina|blok|temizlik) (?:gorevlisi|personeli|iscisi)|temizlikci|bahcivan)$/;

/** A management of flats, or a business, whose doormen and gardeners bear tax like everybody; `null` may be either or a household. */
export type Employer = 'flats' | 'business' | null;

const NO = ['yok', 'hayir', 'h', 'false', 'yanlis', 'degil', '0'];
const YES = ['evet', 'e', 'x', 'var', 'true', 'dogru', '1'];

export const saysNo = (cell: Cell): boolean =>
  NO.includes(normalizeImportText(cell)) ||
  cellText(cell) === '-' ||
  readNumber(cell).value?.isZero() === true;
export const saysYes = (cell: Cell): boolean => YES.includes(normalizeImportText(cell)) || isTicked(cell);

const OF_PAYROLL = /^(?:ayi?|personel|maas\w*|ucret\w*|bordro\w*|liste\w*)$/;

/** "Ocak", "2026/01", "01.2026", "1"; the year where one stands there. */
function monthIn(cell: Cell): { month: number; year: number | null } | null {
  const day = readDate(cell);
  if (day) return { month: Number(day.slice(5, 7)), year: Number(day.slice(0, 4)) };
  const text = normalizeImportText(cell).replace(/^(20\d\d)(\d\d)$/, '$1 $2');
  const [, long, short] = /\b(20\d\d)\b|[a-z] (\d\d)$/.exec(text) ?? [];
  const rest = text.replace(/\b20\d\d\b/, '').trim();
  // "Oca", "Şub 26", "3. ay"
  const alone = rest.replace(/^([a-z]{3}) \d\d$|^(\d\d?) ay$/, '$1$2');
  const month =
    FOLDED_MONTH_NAMES.findIndex(
      (name) => rest.split(' ').includes(name) || (alone.length === 3 && name.startsWith(alone)),
    ) + 1 || Number(alone);
  if (!Number.isInteger(month) || month < 1 || month > 12) return null;
  return { month, year: Number(long ?? (short && `20${short}`)) || null };
}

const isMonth = ({ month, year }: { month: number; year: number | null }, period: string): boolean =>
  month === Number(period.slice(5)) && (!year || year === Number(period.slice(0, 4)));

export function isOfOtherMonth(text: string, period: string): boolean {
  const named = monthIn(text);
  if (named) return !isMonth(named, period);
  // "Maaş 2025", but not "2025-2026"
  return /\b20\d\d\b/.test(text) && !text.includes(period.slice(0, 4));
}

/** The month that a list's title names, "2026 Nisan Ücret Bordrosu", if it isn't the payroll's; a company may be called "Ocak". */
export const otherMonthInTitle = (cells: readonly Cell[], period: string): string | undefined =>
  cells.map(cellText).find((text) => {
    const own = FOLDED_MONTH_NAMES[Number(period.slice(5)) - 1] ?? '';
    const words = normalizeImportText(text).split(' ');
    return (
      !readDate(text) &&
      !(words.includes(own) && words.includes(period.slice(0, 4))) &&
      monthIn(text)?.year != null &&
      isOfOtherMonth(text, period)
    );
  });

/** The month that a list's title names with its year, and what else the title says. */
export function monthTitle(
  cell: Cell,
  period: string,
): { isOwn: boolean; month: string; words: string } | null {
  const named = readDate(cell) ? null : monthIn(cell);
  if (!named?.year) return null;
  const words = normalizeImportText(withMonthInFull(cell))
    .split(' ')
    .filter((word) => !FOLDED_MONTH_NAMES.includes(word) && !/^\d+$/.test(word));
  return {
    isOwn: isMonth(named, period),
    month: monthKey(named.year, named.month),
    words: words.join(' '),
  };
}

/** The month, 1 to 12, that a title like "Şubat", "2. Ay" or "Şubat Maaşları" names without a year; a company may be called "Ocak". */
export function monthAlone(cell: Cell): number | null {
  const words = typeof cell === 'string' ? normalizeImportText(withMonthInFull(cell)).split(' ') : [];
  const months = words.filter((word) => FOLDED_MONTH_NAMES.includes(word));
  const [month = ''] = months;
  if (months.length !== 1 || !words.every((word) => word === month || OF_PAYROLL.test(word))) return null;
  return FOLDED_MONTH_NAMES.indexOf(month) + 1;
}

/**
 * "16.01" or "10 Oca" may be a day of the payroll's month. Where nothing was entered, some write zeros; whoever was hired
 * before the payroll's year, `hiredUntil`, needs no day, and "08:30" is no date.
 */
function isOpenDay(cell: Cell, hiredUntil: string | null): boolean {
  const text = cellText(cell);
  // "16" may be a day of the month.
  if (/^([1-9]|[12]\d|3[01])$/.test(text)) return true;
  if (typeof cell !== 'string' || /\d:\d/.test(text) || /\b1(899|900)\b/.test(text) || readDate(cell))
    return false;
  // "Ocak", "Evet" or "X" below a day of leaving, and "Yeni" below one of coming.
  const word = normalizeImportText(text);
  if (!/\d/.test(text))
    return hiredUntil
      ? /\byeni\b/.test(word)
      : Boolean(word) && !saysNo(cell) && !IS_THERE.test(word) && !traitOfWord(word);
  if (!/[1-9]/.test(text)) return false;
  const year = text.match(/(?<!\d)(19|20)\d\d(?!\d)/g)?.at(-1);
  return !year || !hiredUntil || year >= hiredUntil.slice(0, 4);
}

export interface Person {
  /** On how many of the month's days he was employed; fewer than all when he came or went within it. */
  daysThere: number;
  /** His first month: there is no tax base before it. */
  isNew: boolean;
  pensioner: boolean;
  /** The list says that another employer exempts his minimum wage. */
  isExemptElsewhere: boolean;
  exemptWork: ExemptWork;
  /** Why he isn't paid in the month, or can't be calculated. */
  excluded: string | null;
  /** What says that his wage isn't a month's gross. */
  net: string | null;
  byTime: string | null;
  /** The currency of his wage, if it isn't the lira. */
  foreign: string | null;
  /** What says that he isn't at work, though the list may count days of his. */
  away: string | null;
}

export class PersonReader {
  readonly #titles: readonly Cell[];
  readonly #headings: readonly string[];
  readonly #topics: readonly (Topic | undefined)[];
  readonly #skipped: ReadonlySet<number>;
  /** The headings of names: what stands beside a name comes under the same. */
  readonly #names: ReadonlySet<string>;
  readonly #period: string;
  readonly employer: Employer;
  /** What each heading says of whoever is marked below it. */
  readonly #kinds: readonly (Trait | undefined)[];
  readonly #said = new Set<number>();
  readonly #strange = new Map<number, string>();

  /** `headings` are the list's titles in plain words. */
  constructor(
    titles: readonly Cell[],
    headings: readonly string[],
    names: readonly (number | undefined)[],
    period: string,
    rows: readonly Row[],
    employer: Employer = null,
  ) {
    this.employer = employer;
    this.#titles = titles;
    this.#headings = headings;
    const topics = headings.map((heading) => TOPIC_NAMES.find((topic) => TOPICS[topic].test(heading)));
    this.#topics = daysNamed(titles, rows, topics);
    this.#names = new Set(names.flatMap((at) => (at === undefined ? [] : normalizeImportText(titles[at]))));
    this.#skipped = new Set(
      titles.flatMap((title, at) =>
        names.includes(at) || FAMILY.test(normalizeImportText(title)) ? [at] : [],
      ),
    );
    this.#period = period;
    this.#kinds = titles.map((title, at) =>
      this.#topics[at] || this.#skipped.has(at) ? undefined : traitOfHeading(title),
    );
  }

  /** Without days a status alone tells who has left; with some he was there for a part of the month. */
  read(given: Row, days: number | null): Person {
    const row = this.#datedInMonth(given, days !== null);
    const traits = row.map((cell, at) => this.#traitOf(cell, at));
    const said = (trait: Trait) => {
      const at = traits.indexOf(trait);
      return at < 0 ? null : `${cellText(this.#titles[at])}: ${cellText(row[at])}`;
    };
    const special = said('special');
    const month = monthSpan(this.#period);
    const employment = this.#employment(row);
    const hasLeft = traits.includes('left') && !(days && days < 30);
    return {
      daysThere: daysHeld(employment, month),
      isNew: employment.from !== null && monthOf(employment.from) === this.#period,
      pensioner:
        traits.includes('pensioner') ||
        (!traits.includes('ordinary') && paysAsPensioner(this.#headings, row)),
      isExemptElsewhere: this.#isExemptElsewhere(row),
      exemptWork: this.#exemptWork(row),
      excluded:
        this.#absence(row, hasLeft) ??
        (days === null
          ? said('away') && `bu ay ücret almıyor (${said('away')})${this.#paidAnyway(row)}`
          : null) ??
        (special && `bu sigortalılığın primleri burada hesaplanmaz (${special})`),
      net: said('net'),
      byTime: said('byTime'),
      foreign: said('foreign'),
      away: said('away'),
    };
  }

  /** The columns from which something was read. */
  columns(): readonly number[] {
    return this.#topics.flatMap((topic, at) =>
      (topic && topic !== 'active') || this.#said.has(at) ? [at] : [],
    );
  }

  /** Whether the cells of a column say one thing each, under a heading that names it. */
  isTopic(column: number): boolean {
    return Boolean(this.#kinds[column] ?? (this.#topics[column] !== 'active' && this.#topics[column]));
  }

  /** Whether the list tells who draws a pension, be it of nobody, in words that mean something to us. */
  tellsPensions(): boolean {
    const topics = this.#topics.filter(
      (topic, at) => topic && PENSIONS.includes(topic) && !this.#strange.has(at),
    );
    return topics.length > 0 || this.#kinds.includes('pensioner');
  }

  notes(): string[] {
    return [...this.#strange].map(
      ([at, text]) =>
        `“${cellText(this.#titles[at])}” sütunundaki “${text}” tanınmadı; bu kişiler aylık brüt ücretli ve tüm sigorta kollarına tabi sayıldı.`,
    );
  }

  #traitOf(cell: Cell, at: number): Trait | undefined {
    const kind = this.#kinds[at];
    if (kind) {
      const isMarked = saysYes(cell) && !(kind === 'away' && readNumber(cell).value);
      const isCounted = /\d/.test(cellText(this.#titles[at])) && readNumber(cell).value?.gt(0);
      if (isMarked || isCounted || saysNo(cell)) this.#said.add(at);
      if (isMarked || isCounted) return kind;
    }
    // Beside a day may stand more: "16.01.2026 işe girdi, emekli".
    const isRemark =
      typeof cell === 'string' && !/\d{3}/.test(cell.replace(DAY, '')) && cell.length <= LONGEST_REMARK;
    if (!this.#topics[at] && !isRemark) return undefined;
    const text = normalizeImportText(cell) || cellText(cell);
    if (
      /^(yok|hayir|yapilmadi|verilmedi)$/.test(text) &&
      INSURED.test(normalizeImportText(this.#titles[at]))
    ) {
      this.#said.add(at);
      return 'special';
    }
    if (!text || this.#skipped.has(at)) return undefined;
    const trait = this.#traitUnder(this.#topics[at], text, cell);
    if (trait === 'left' && !this.#isOfWork(text, at)) return undefined;
    const isStatus = this.#topics[at] === 'active';
    // A status that changes nothing, or a day that is read elsewhere.
    if (isStatus && (trait === 'monthly' || (!trait && /\d/.test(text)))) return undefined;
    if (trait) this.#said.add(at);
    else if (
      MUST_BE_UNDERSTOOD.includes(this.#topics[at]) &&
      !saysNo(cell) &&
      !SAYS_DISABLED.test(text) &&
      !this.#strange.has(at)
    )
      this.#strange.set(at, cellText(cell));
    return trait;
  }

  /** Whether somebody who "left" or is "passive" by a cell left his work. */
  #isOfWork(text: string, at: number): boolean {
    const title = normalizeImportText(this.#titles[at]);
    if (STATE.test(text)) return OF_EMPLOYMENT.test(title) || IS_REMARK.test(title) || this.#names.has(title);
    return LEFT_WORK.test(text) || !(HEADS_ELSE.test(title) || LEFT_ELSE.test(text) || FAMILY.test(text));
  }

  #traitUnder(topic: Topic | undefined, text: string, cell: Cell): Trait | undefined {
    switch (topic) {
      case 'document': {
        // The codes of the premium declaration: 1 for all branches, 2 for the support premium.
        const code = /^\d+/.exec(text)?.[0];
        return code
          ? (([undefined, 'ordinary', 'pensioner'] as const)[Number(code)] ?? 'special')
          : traitOfWord(text);
      }
      case 'pension':
        // He may draw one only later.
        if (readDate(cell)) return monthOf(readDate(cell) ?? '') <= this.#period ? 'pensioner' : undefined;
        // Some lists give the premium itself: only who draws a pension has one.
        return saysYes(cell) || readNumber(cell).value?.gt(0) ? 'pensioner' : traitOfWord(text);
      case 'pay':
        if (/\bnet|^n$/.test(text)) return 'net';
        if (/^[ab]$/.test(text)) return 'monthly';
        if (/^[gs]$/.test(text)) return 'byTime';
        if (/\b(gun|saat|hafta|yil|yevmiye|parca)/.test(text)) return 'byTime';
        return parseImportCurrency(cell) ? this.#traitUnder('currency', text, cell) : traitOfWord(text);
      case 'active':
        if (saysNo(cell) || text === 'p') return 'left';
        return saysYes(cell) || IS_THERE.test(text) ? 'monthly' : (traitOfWord(text) ?? traitAside(cell));
      case 'currency':
        if (saysNo(cell)) return undefined;
        return parseImportCurrency(cell) === 'TRY' || /\blira/.test(text) ? 'monthly' : 'foreign';
      default:
        return (currencyCalled(cell) ?? 'TRY') !== 'TRY'
          ? 'foreign'
          : (traitOfWord(text) ?? traitAside(cell));
    }
  }

  #isExemptElsewhere(row: Row): boolean {
    const at = row.findIndex((cell, column) => {
      if (this.#skipped.has(column) || typeof cell !== 'string' || cell.length > LONGEST_REMARK) return false;
      const [heading, text] = [normalizeImportText(this.#titles[column]), normalizeImportText(cell)];
      if (SECOND_EMPLOYER.test(heading)) return saysYes(cell);
      if (EXEMPTION.test(heading)) return /^(yok|hayir|h|(?!bu\b).*\b(isveren|isyeri)\w*)$/.test(text);
      return SECOND_EMPLOYER.test(text) || EXEMPT_ELSEWHERE.test(text);
    });
    if (at >= 0) this.#said.add(at);
    return at >= 0;
  }

  #exemptWork(row: Row): ExemptWork {
    const works = row.map((cell, column): ExemptWork => {
      if (this.#skipped.has(column) || typeof cell !== 'string' || cell.length > LONGEST_REMARK) return 'yok';
      if (!TAX_EXEMPT.test(normalizeImportText(this.#titles[column])))
        return this.employer === 'business' ? 'yok' : this.#householdWork(cell);
      return saysYes(cell) ? 'konut' : this.#householdWork(cell);
    });
    const told = works.includes('ev') ? 'ev' : 'konut';
    const at = works.indexOf(told);
    if (at < 0) return 'yok';
    this.#said.add(at);
    return told;
  }

  /** "Kapıcı / Kaloriferci", "Apartman görevlisi (kapıcı)" */
  #householdWork(text: string): ExemptWork {
    const jobs = text.split(ASIDE).map(normalizeImportText);
    if (jobs.some((job) => IN_HOUSEHOLD.test(job))) return 'ev';
    return jobs.some((job) => DOORMAN.test(job) || (this.employer === 'flats' && FOR_FLATS.test(job)))
      ? 'konut'
      : 'yok';
  }

  #absence(row: Row, hasLeft: boolean): string | null {
    const named = monthIn(this.#cellOf(row, 'month'));
    const year = named?.year ?? (Number(cellText(this.#cellOf(row, 'year'))) || null);
    if (named && !isMonth({ ...named, year }, this.#period))
      return `satır ${[MONTH_NAMES[named.month - 1], year].filter(Boolean).join(' ')} ayına ait`;
    const unread = (['hire', 'exit'] as const).find((topic) =>
      isOpenDay(this.#cellOf(row, topic), topic === 'hire' ? this.#period : null),
    );
    if (unread)
      return `${unread === 'hire' ? 'işe giriş' : 'işten çıkış'} tarihi okunamadı (“${cellText(this.#cellOf(row, unread))}”)`;
    const both = readDate(this.#cellOf(row, 'hire'));
    const heading = normalizeImportText(this.#titles[this.#topics.indexOf('hire')]);
    if (
      both &&
      monthOf(both) === this.#period &&
      DAYS_NAMED.exit.test(heading) &&
      !/\p{L}/u.test(cellText(this.#cellOf(row, 'hire'))) &&
      (cellText(this.#cellOf(row, 'hire')).match(DAY)?.length ?? 0) < 2
    )
      return `${formatDateTR(both)} giriş mi, çıkış mı belli değil`;
    const { from, to } = this.#employment(row);
    if (!holdsIn({ from, to }, this.#period))
      return to && monthOf(to) < this.#period
        ? `${formatDateTR(to)} tarihinde işten ayrılmış${this.#paidAnyway(row)}`
        : `${formatDateTR(from ?? '')} tarihinde işe giriyor`;
    return hasLeft && !to ? `işten ayrılmış${this.#paidAnyway(row)}` : null;
  }

  #paidAnyway(row: Row): string {
    return paidWithoutWage({ titles: this.#titles, headings: this.#headings }, row);
  }

  #employment(row: Row) {
    const dateIn = (topic: Topic) => enteredDate(readDate(this.#cellOf(row, topic)));
    const remarked = (words: RegExp) => this.#remarkedOn(row, words);
    // "20.01.2026 çıkış" below "Giriş/Çıkış"
    const said = normalizeImportText(this.#cellOf(row, 'hire'));
    const isExit = LEFT.test(said) && !HIRED.test(said);
    const from =
      dateIn('rehire') ??
      (isExit ? null : dateIn('hire')) ??
      remarked(HIRED) ??
      this.#datedStatus(row, HIRED);
    // "01.03.2020 - 10.01.2026" below "Giriş - Çıkış"
    const [, until = null] = cellText(this.#cellOf(row, 'hire')).match(DAY) ?? [];
    const exit =
      dateIn('exit') ??
      enteredDate(readDate(until)) ??
      (isExit ? dateIn('hire') : null) ??
      remarked(LEFT) ??
      this.#datedStatus(row, LEFT);
    // Whoever was hired anew had left before.
    return { from, to: exit && from && exit < from ? null : exit };
  }

  /**
   * The premium declaration's "21/01" or "21", whose days are counted beside it, is one of the payroll's month. Without them
   * only who leaves on "21/01" or "21 Ocak" does so surely: others may have come in another year.
   */
  #datedInMonth(row: Row, areCounted: boolean): Row {
    return row.map((cell, at) => {
      const isMeant = areCounted ? DAYS.includes(this.#topics[at]) : this.#topics[at] === 'exit';
      const text = isMeant ? cellText(cell) : '';
      const isShort =
        (areCounted && /^\d{1,2}$/.test(text)) ||
        (typeof cell === 'string' &&
          (/^\d{1,2}[./]\d{1,2}$/.test(text) || DAY_AND_MONTH.test(normalizeImportText(text))));
      const own = text.length > 2 ? text : `${text}/${this.#period.slice(5)}`;
      const day = isShort ? remarkedDay(own, this.#period) : null;
      return day && monthOf(day) === this.#period ? day : cell;
    });
  }

  /** "Ayrıldı" beside a day below "Tarih". */
  #datedStatus(row: Row, words: RegExp): string | null {
    const column = this.#headings.indexOf('tarih');
    const day = this.#topics[column] ? null : readDate(row[column] ?? null);
    const isSaid = row.some(
      (cell, at) =>
        typeof cell === 'string' &&
        !/\d/.test(cell) &&
        cell.length <= LONGEST_REMARK &&
        !this.#skipped.has(at) &&
        words.test(normalizeImportText(cell)),
    );
    if (!day || !isSaid) return null;
    this.#said.add(column);
    return enteredDate(day);
  }

  /** "12.01.2026 tarihinde ayrıldı" in a column of remarks. */
  #remarkedOn(row: Row, words: RegExp): string | null {
    for (const [at, cell] of row.entries()) {
      if (
        typeof cell !== 'string' ||
        cell.length > LONGEST_REMARK ||
        (this.#topics[at] && this.#topics[at] !== 'active') ||
        this.#skipped.has(at) ||
        !/\d/.test(cell)
      )
        continue;
      const text = normalizeImportText(cell);
      const [own, other] = [HIRED, LEFT].map((one) => one.test(text));
      const day = own !== other && words.test(text) ? remarkedDay(cell, this.#period) : null;
      if (!day) continue;
      this.#said.add(at);
      return enteredDate(day);
    }
    return null;
  }

  #cellOf(row: Row, topic: Topic): Cell {
    const cell = row[this.#topics.indexOf(topic)] ?? null;
    return DAYS.includes(topic) ? dayOfSerial(cell) : cell;
  }
}
