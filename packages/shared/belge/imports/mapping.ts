import {
  columnCurrencies,
  convertedInto,
  currencyOfHeading,
  headingWithoutCurrency,
  mayHold,
} from '../../kur/heading-currency.ts';
import { cellText, normalizeHeader } from '../../sheets/sheet.ts';
import { statedUnit } from '../../sheets/stated-unit.ts';
import type { ImportCells, ImportColumnSpec, ImportMapping, ImportSpec } from './import-spec.ts';

/** How a heading was recognised: it is one of the field's names, or resembles one. */
export type MappingConfidence = 'tam' | 'benzer';

const SHORTEST_RESEMBLANCE = 4;
const HEADER_SEARCH_ROWS = 20;

const NO_DAY = /\b(neden|sebe[bp]|yeri?\b|ili?\b|ilce|kod|sekl|aciklama|durum)/;

/** The ones that say most go first. */
const namesOf = ({ key, label, synonyms }: ImportColumnSpec): string[] =>
  [label, ...synonyms, key].map(normalizeHeader).filter(Boolean);

/** "Soyadı ve Adı" names what "Adı soyadı" does. */
const wordsOf = (header: string): string =>
  header
    .split(/[^a-z0-9%]+/)
    .filter((word) => word && word !== 've')
    .sort()
    .join(' ');

const MATCHES: Readonly<Record<MappingConfidence, (header: string, name: string) => boolean>> = {
  tam: (header, name) => wordsOf(header) === wordsOf(name),
  benzer: (header, name) =>
    (name.length >= SHORTEST_RESEMBLANCE && header.includes(name)) ||
    (header.length >= SHORTEST_RESEMBLANCE && name.includes(header)),
};

/** "KDV (TL)" is the VAT. */
function bareHeading(cell: ImportCells[number]): string {
  const text = cellText(cell);
  return (currencyOfHeading(text) && headingWithoutCurrency(text)) || normalizeHeader(cell);
}

/** Whether a column holds a money field's amounts: not with VAT, in another currency or in thousands. */
function moneyReader(headerCells: ImportCells, { columns, currency = 'TRY' }: ImportSpec, below: Below) {
  const headers = headerCells.map(bareHeading);
  const names = columns.filter(({ kind }) => kind === 'money').flatMap(namesOf);
  const amounts = [...headers.keys()].filter((index) => {
    const header = headers[index];
    return header && names.some((name) => MATCHES.benzer(header, name));
  });
  const currencies = columnCurrencies(headerCells, amounts, below);
  return {
    holds: ({ label }: ImportColumnSpec, index: number) =>
      mayHold(currencies.get(index), currency) &&
      !statedUnit([[headerCells[index]]]) &&
      !(/\bharic\b/.test(normalizeHeader(label)) && /\bdahil\b/.test(headers[index] ?? '')),
    namesCurrency: (index: number | null | undefined) => currencies.get(index ?? -1) === currency,
  };
}

type Below = readonly ImportCells[];

/**
 * Proposes a column for every field. An exact heading goes before any resemblance, an earlier field before a later. By the
 * rows `below` the heading amounts tell their currency.
 */
export function suggestMapping(headerCells: ImportCells, spec: ImportSpec, below: Below = []) {
  const { columns } = spec;
  const whole = headerCells.map(normalizeHeader);
  const bare = headerCells.map(bareHeading);
  const money = moneyReader(headerCells, spec, below);
  const taken = new Set<number>();
  const mapping: Record<string, number | null> = noneOf(columns);
  const confidence: Record<string, MappingConfidence | null> = noneOf(columns);
  for (const pass of ['tam', 'benzer'] as const)
    for (const column of columns) {
      if (mapping[column.key] !== null) continue;
      const isMoney = column.kind === 'money';
      const headers = isMoney || pass === 'tam' ? bare : whole;
      const begun = continuedKey(column.key);
      const names = namesOf(column);
      // "Kızlık soyadı" resembles the second half of a name, but only "Personel soyadı" goes on with "Personel adı".
      const first = begun && headers[mapping[begun] ?? -1];
      const fits = (header: string) =>
        begun
          ? Boolean(first) && (names.includes(header) || header.replace(/soy ?/, '') === first)
          : names.some((name) => MATCHES[pass](header, name));
      // "Çıkış nedeni" and "Doğum yeri" resemble a day as well as "Çıkış tarihi" does.
      const isOther = (header: string) =>
        (column.kind === 'date' && NO_DAY.test(header)) ||
        // What is called so alone is no "Toplam KDV".
        (header === 'toplam' && !names.some((name) => name.endsWith(header)));
      const place = (index: number) => names.findIndex((name) => MATCHES[pass](headers[index] ?? '', name));
      const fitting = headers
        .flatMap((header, index) =>
          header && !taken.has(index) && fits(header) && !isOther(header) ? [index] : [],
        )
        .filter((index) => !isMoney || money.holds(column, index))
        .sort((a, b) => (isMoney ? place(a) - place(b) : 0));
      const isDay = (index: number) => column.kind === 'date' && /\btar(ih|$|\W)/.test(headers[index] ?? '');
      // Beside the present employment's day stands that of an earlier one, or of the group's.
      const isEarlier = (index: number) => /\b(ilk|eski|onceki|grup\w*|kidem)\b/.test(headers[index] ?? '');
      const found =
        fitting.find((index) => isDay(index) && !isEarlier(index)) ?? fitting.find(isDay) ?? fitting[0];
      if (found === undefined) continue;
      taken.add(found);
      mapping[column.key] = found;
      confidence[column.key] = pass;
    }
  for (const { key, currencyOf } of columns) {
    const amount = mapping[currencyOf ?? ''] ?? null;
    if (!currencyOf || amount === null) continue;
    const lira = spec.currency === 'TRY' ? convertedInto(headerCells, amount, below) : null;
    const isConverted = lira !== null && !Object.values(mapping).includes(lira);
    if (isConverted) {
      mapping[currencyOf] = lira;
      confidence[currencyOf] = 'benzer';
    }
    if (isConverted || money.namesCurrency(amount)) mapping[key] = confidence[key] = null;
  }
  return { mapping, confidence };
}

/** The field that another one goes on with. */
export const continuedKey = (key: string): string | null => /^(.+)\.\d$/.exec(key)?.[1] ?? null;

const noneOf = (columns: readonly ImportColumnSpec[]): Record<string, null> =>
  Object.fromEntries(columns.map(({ key }) => [key, null]));

export interface MappingIssue {
  /** The field's key. */
  column: string;
  message: string;
}

export function validateMapping(mapping: ImportMapping, { columns }: ImportSpec): MappingIssue[] {
  const users = new Map<number, string>();
  return columns.flatMap(({ key, label, required }) => {
    const index = mapping[key] ?? null;
    if (index === null)
      return required
        ? {
            column: key,
            message: `"${label}" sütunu eşlenmedi. Dosyadaki ilgili başlığı seçin; dosyada bu bilgi yoksa dosyayı bu sütunu içerecek biçimde yeniden hazırlayın.`,
          }
        : [];
    const earlier = users.get(index);
    if (earlier === undefined) {
      users.set(index, label);
      return [];
    }
    return {
      column: key,
      message: `Aynı başlık hem "${earlier}" hem "${label}" sütununa eşlenmiş. Her başlık yalnız bir sütuna eşlenebilir.`,
    };
  });
}

/** The first of the upper rows with the most words: titles above it have fewer, the figures below it are no words. */
export function guessHeaderRow(rows: readonly ImportCells[]): number {
  const words = rows
    .slice(0, HEADER_SEARCH_ROWS)
    .map((row) => row.filter((cell) => /[a-z]/.test(normalizeHeader(cell))).length);
  return Math.max(0, words.indexOf(Math.max(...words)));
}
