// The words in which the built-in values are written down. A value that has been released is never
// changed here: ledgers that hold it keep it. A new value is a new version with its own first day.
import { addDays } from '../../dates/iso-date.ts';
import type { ParameterCategory } from '../categories.ts';
import type { LegalDocumentType, LegalValueType } from '../record-values.ts';
import { UNVERIFIED_SOURCE_WORDS } from '../verification.ts';

/** One built-in version of a parameter. */
export interface SeedItem {
  code: string;
  category: ParameterCategory;
  name: string;
  valueType: LegalValueType;
  value: string;
  unit: string | null;
  validFrom: string;
  validTo: string | null;
  basis: string;
  officialSource: string | null;
  documentType?: LegalDocumentType | null;
  article?: string | null;
  accessedAt?: string | null;
  sourceVersion?: string | null;
  institution?: string | null;
}

/** Values that have not changed since some earlier date are carried from this day on. */
export const LEDGER_START = '2023-01-01';

/** A calendar year, a first day (it holds until the next version starts), or a first and a last day. */
export type Span = number | string | readonly [from: string, to: string];

export interface SeedVersion {
  value: string;
  span: Span;
  confirmed: boolean;
  /** The decision or communiqué that set this value. */
  source?: string;
}

/** Read in an official text, or in two independent public sources: in force at once. */
export const confirmed = (value: string, span: Span = LEDGER_START, source?: string): SeedVersion => ({
  value,
  span,
  confirmed: true,
  source,
});

/** From one unofficial source, computed or remembered: it is used, and marks its results until someone approves it. */
export const unconfirmed = (value: string, span: Span = LEDGER_START, source?: string): SeedVersion => ({
  value,
  span,
  confirmed: false,
  source,
});

export interface Series {
  code: string;
  name: string;
  valueType: LegalValueType;
  unit: string | null;
  /** The law and its article. */
  basis: string;
  /** Oldest first. */
  versions: readonly SeedVersion[];
}

const seriesOf =
  (valueType: LegalValueType, unit: string | null = null) =>
  (code: string, name: string, basis: string, ...versions: SeedVersion[]): Series => ({
    code,
    name,
    valueType,
    unit,
    basis,
    versions,
  });

/** A fraction of one. Rates have no unit: a reader would take "%" for a value in hundredths. */
export const rate = seriesOf('oran');
export const lira = seriesOf('tutar', 'TL');
export const factor = seriesOf('katsayi');
export const years = seriesOf('katsayi', 'yıl');
export const months = seriesOf('katsayi', 'ay');
export const weeks = seriesOf('katsayi', 'hafta');
export const days = seriesOf('katsayi', 'gün');
export const hours = seriesOf('katsayi', 'saat');
export const date = seriesOf('tarih');
export const text = seriesOf('metin');

function bounds(span: Span): readonly [from: string, to: string | null] {
  if (typeof span === 'number') return [`${span}-01-01`, `${span}-12-31`];
  return typeof span === 'string' ? [span, null] : span;
}

const DOCUMENT_WORDS: readonly (readonly [RegExp, LegalDocumentType])[] = [
  [/tebliğ|KDVGUT/i, 'teblig'],
  [/sirküler/i, 'sirkuler'],
  [/Cumhurbaşkanı Kararı/, 'cb_karari'],
  [/Komisyon|genelge/i, 'kurum_karari'],
  [/Karar|BKK/, 'diger'],
  [/Kanun|\b(GVK|KVK|VUK|KDVK|DVK|TTK)\b/, 'kanun'],
];

const documentTypeOf = (citation: string) =>
  DOCUMENT_WORDS.find(([words]) => words.test(citation))?.[1] ?? null;
const articleOf = (citation: string) => /(?:(?:geçici|mükerrer|ek) )?md\. [^;]+/.exec(citation)?.[0] ?? null;

function itemsOf(category: ParameterCategory, { basis, versions, ...parameter }: Series): SeedItem[] {
  return versions.map(({ value, span, confirmed, source }, index) => {
    const [validFrom, validTo] = bounds(span);
    const next = versions[index + 1];
    const citation = source ? `${basis}; ${source}` : basis;
    return {
      ...parameter,
      category,
      value,
      validFrom,
      validTo: validTo ?? (next ? addDays(bounds(next.span)[0], -1) : null),
      basis: confirmed ? citation : `${citation} (değerin ${UNVERIFIED_SOURCE_WORDS})`,
      officialSource: confirmed ? citation : null,
      documentType: documentTypeOf(source ?? basis),
      article: articleOf(basis),
      sourceVersion: source ?? null,
    };
  });
}

export const category = (name: ParameterCategory, all: readonly Series[]): SeedItem[] =>
  all.flatMap((series) => itemsOf(name, series));
