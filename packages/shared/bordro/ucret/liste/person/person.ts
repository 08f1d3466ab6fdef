// Whom a row of a staff list concerns: whether he is paid in the month, how, and which premiums are his.
import { monthOf } from '../../../../dates/months.ts';
import { daysHeld, monthSpan } from '../../../../dates/span.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import type { ExemptWork } from '../../../kinds.ts';
import { saysNo, saysYes } from '../columns/cells.ts';
import { paidWithoutWage } from '../columns/extras.ts';
import { paysAsPensioner } from '../columns/withheld.ts';
import { absence, datedInMonth, employment } from './employment.ts';
import { type Employer, exemptWork, isExemptElsewhere } from './exemptions.ts';
import { DAY, IS_REMARK, LONGEST_REMARK } from './remarks.ts';
import { type PersonColumns, type Topic, topicsOf } from './topics.ts';
import { type Trait, traitOfHeading, traitUnder } from './traits.ts';

/** Below them it stands who draws a pension. */
const PENSIONS: readonly Topic[] = ['document', 'pension', 'insurance'];

const INSURED = /^(sgk|sigorta|bordro(ya|da)?)( (kaydi|bildirimi|girisi|var mi|dahil))*( mi)?$/;

/** Here a word that means nothing to us may still change somebody's pay. */
const MUST_BE_UNDERSTOOD: readonly (Topic | undefined)[] = [...PENSIONS, 'pay', 'active'];

/** It changes no premium; which degree it is, is read from any column. */
const SAYS_DISABLED = /\b(engelli|sakat)\b/;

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
  readonly employer: Employer;
  readonly #list: PersonColumns;
  /** The headings of names: what stands beside a name comes under the same. */
  readonly #names: ReadonlySet<string>;
  /** What each heading says of whoever is marked below it. */
  readonly #kinds: readonly (Trait | undefined)[];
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
    const topics = topicsOf(titles, headings, rows);
    const skipped = new Set(
      titles.flatMap((title, at) =>
        names.includes(at) || FAMILY.test(normalizeImportText(title)) ? [at] : [],
      ),
    );
    this.#list = { titles, headings, topics, skipped, said: new Set(), period };
    this.#names = new Set(names.flatMap((at) => (at === undefined ? [] : normalizeImportText(titles[at]))));
    this.#kinds = titles.map((title, at) =>
      topics[at] || skipped.has(at) ? undefined : traitOfHeading(title),
    );
  }

  /** Without days a status alone tells who has left; with some he was there for a part of the month. */
  read(given: Row, days: number | null): Person {
    const { titles, headings, period } = this.#list;
    const row = datedInMonth(this.#list, given, days !== null);
    const traits = row.map((cell, at) => this.#traitOf(cell, at));
    const said = (trait: Trait) => {
      const at = traits.indexOf(trait);
      return at < 0 ? null : `${cellText(titles[at])}: ${cellText(row[at])}`;
    };
    const special = said('special');
    const held = employment(this.#list, row);
    const hasLeft = traits.includes('left') && !(days && days < 30);
    return {
      daysThere: daysHeld(held, monthSpan(period)),
      isNew: held.from !== null && monthOf(held.from) === period,
      pensioner:
        traits.includes('pensioner') || (!traits.includes('ordinary') && paysAsPensioner(headings, row)),
      isExemptElsewhere: isExemptElsewhere(this.#list, row),
      exemptWork: exemptWork(this.#list, row, this.employer),
      excluded:
        absence(this.#list, row, hasLeft) ??
        (days === null
          ? said('away') && `bu ay ücret almıyor (${said('away')})${paidWithoutWage(this.#list, row)}`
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
    return this.#list.topics.flatMap((topic, at) =>
      (topic && topic !== 'active') || this.#list.said.has(at) ? [at] : [],
    );
  }

  /** Whether the cells of a column say one thing each, under a heading that names it. */
  isTopic(column: number): boolean {
    return Boolean(
      this.#kinds[column] ?? (this.#list.topics[column] !== 'active' && this.#list.topics[column]),
    );
  }

  /** Whether the list tells who draws a pension, be it of nobody, in words that mean something to us. */
  tellsPensions(): boolean {
    const topics = this.#list.topics.filter(
      (topic, at) => topic && PENSIONS.includes(topic) && !this.#strange.has(at),
    );
    return topics.length > 0 || this.#kinds.includes('pensioner');
  }

  notes(): string[] {
    return [...this.#strange].map(
      ([at, text]) =>
        `“${cellText(this.#list.titles[at])}” sütunundaki “${text}” tanınmadı; bu kişiler aylık brüt ücretli ve tüm sigorta kollarına tabi sayıldı.`,
    );
  }

  #traitOf(cell: Cell, at: number): Trait | undefined {
    const { titles, topics, skipped, said, period } = this.#list;
    const kind = this.#kinds[at];
    if (kind) {
      const isMarked = saysYes(cell) && !(kind === 'away' && readNumber(cell).value);
      const isCounted = /\d/.test(cellText(titles[at])) && readNumber(cell).value?.gt(0);
      if (isMarked || isCounted || saysNo(cell)) said.add(at);
      if (isMarked || isCounted) return kind;
    }
    // Beside a day may stand more: "16.01.2026 işe girdi, emekli".
    const isRemark =
      typeof cell === 'string' && !/\d{3}/.test(cell.replace(DAY, '')) && cell.length <= LONGEST_REMARK;
    if (!topics[at] && !isRemark) return undefined;
    const text = normalizeImportText(cell) || cellText(cell);
    if (/^(yok|hayir|yapilmadi|verilmedi)$/.test(text) && INSURED.test(normalizeImportText(titles[at]))) {
      said.add(at);
      return 'special';
    }
    if (!text || skipped.has(at)) return undefined;
    const trait = traitUnder(topics[at], text, cell, period);
    if (trait === 'left' && !this.#isOfWork(text, at)) return undefined;
    const isStatus = topics[at] === 'active';
    // A status that changes nothing, or a day that is read elsewhere.
    if (isStatus && (trait === 'monthly' || (!trait && /\d/.test(text)))) return undefined;
    if (trait) said.add(at);
    else if (
      MUST_BE_UNDERSTOOD.includes(topics[at]) &&
      !saysNo(cell) &&
      !SAYS_DISABLED.test(text) &&
      !this.#strange.has(at)
    )
      this.#strange.set(at, cellText(cell));
    return trait;
  }

  /** Whether somebody who "left" or is "passive" by a cell left his work. */
  #isOfWork(text: string, at: number): boolean {
    const title = normalizeImportText(this.#list.titles[at]);
    if (STATE.test(text)) return OF_EMPLOYMENT.test(title) || IS_REMARK.test(title) || this.#names.has(title);
    return LEFT_WORK.test(text) || !(HEADS_ELSE.test(title) || LEFT_ELSE.test(text) || FAMILY.test(text));
  }
}
