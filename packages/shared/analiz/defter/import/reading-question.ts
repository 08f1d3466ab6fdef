// Whoever brings a list for the first time is told as what its amounts were read. The same reading isn't asked about again.

import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import type { BookEntryKind } from '../entries.ts';
import { headingKey } from './column-questions.ts';
import {
  type ListReading,
  READ_SIDES,
  type ReadPart,
  type ReadSide,
  SIDE_NAMES,
  type VatPlace,
} from './list-reading.ts';

/** A column as its user has confirmed it. */
export interface ConfirmedColumn {
  column: string;
  side: ReadSide | 'satir';
  vat: VatPlace | null;
}

/** What was confirmed of a list, by the kind and the column that were chosen for it. */
export interface ConfirmedReading {
  kind: BookEntryKind | null;
  chosen: string | null;
  columns: ConfirmedColumn[];
}

const ADVICE =
  'Yanlışsa Geri’ye basıp sütunları seçin ya da dosyadaki başlığı düzeltip (“Satış (KDV dahil)”, “Kargo gideri”) yeniden seçin.';
const COUNTED: Readonly<Record<ConfirmedColumn['side'], string>> = {
  gelir: 'gelir',
  gider: 'gider',
  satir: 'satırına göre gelir ya da gider',
};
const VATS: Readonly<Record<VatPlace, { now: string; before: string }>> = {
  icinde: { now: 'tutarın içinde sayıldı', before: 'tutarın içinde sayılmıştı' },
  ustune: { now: 'tutarın üstüne eklendi', before: 'tutarın üstüne eklenmişti' },
};
const MOST_NAMED = 20;

/** A column's name and its money. */
interface Named {
  name: string;
  minor: number;
}

const quoted = (headings: readonly string[]): string => headings.map((heading) => `“${heading}”`).join(' + ');
const sumOf = (
  parts: readonly ReadPart[],
  field: 'shownMinor' | 'vatMinor' | 'withheldMinor' | 'withheldOnTopMinor',
) => parts.reduce((sum, part) => sum + part[field], 0);

function listed(columns: readonly Named[]): string {
  const others = columns.slice(MOST_NAMED);
  const rest = {
    name: `${formatInteger(others.length)} sütun daha`,
    minor: others.reduce((sum, { minor }) => sum + minor, 0),
  };
  return [...columns.slice(0, MOST_NAMED), ...(others.length ? [rest] : [])]
    .map(({ name, minor }) => `${name} ${formatMoneyMinor(minor)}`)
    .join(', ');
}

function taxesOf(parts: readonly ReadPart[], isTaxed: boolean): string[] {
  const vatIn = (place: VatPlace | null) =>
    sumOf(
      parts.filter(({ vat }) => vat === place),
      'vatMinor',
    );
  const onTopMinor = sumOf(parts, 'withheldOnTopMinor');
  const amounts: readonly [string, number][] = [
    ['içindeki KDV', vatIn('icinde')],
    ['üstüne eklenen KDV', vatIn('ustune')],
    ['KDV', vatIn(null)],
    ['üstüne eklenen stopaj', onTopMinor],
    ['stopaj', sumOf(parts, 'withheldMinor') - onTopMinor],
  ];
  const hasVat = parts.some(({ vatMinor }) => vatMinor);
  return [
    ...(isTaxed && !hasVat ? ['KDV yok'] : []),
    ...amounts.flatMap(([name, minor]) => (minor ? [`${name} ${formatMoneyMinor(minor)}`] : [])),
  ];
}

/** A line for each side, and one for what counts for nothing. */
function linesOf(
  { parts, uncounted, received }: ListReading,
  isTaxed: boolean,
  asked: readonly string[],
): string[] {
  const sides = READ_SIDES.flatMap((side) => {
    const own = parts.filter((part) => part.side === side);
    if (!own.length) return [];
    const columns = Map.groupBy(own, ({ headings }) => headings.map(headingKey).join(' + ')).values();
    const names = [...columns].map((some) => {
      const [first, last] = [some[0], some.at(-1)].map((part) => quoted(part?.isNamed ? part.headings : []));
      const name = (first === last ? first : `${first} … ${last}`) || 'listedeki tutarlar';
      return { name, minor: sumOf(some, 'shownMinor') };
    });
    return [[`${SIDE_NAMES[side]}: ${listed(names)}`, ...taxesOf(own, isTaxed)].join('; ')];
  });
  const { paidMinor, owedMinor } = received ?? { paidMinor: 0, owedMinor: 0 };
  const left = uncounted.filter(({ heading }) => !asked.includes(heading));
  return [
    ...sides,
    ...(received
      ? [
          owedMinor
            ? `Gelirden alınan: ${formatMoneyMinor(paidMinor)}; daha alınmayan: ${formatMoneyMinor(owedMinor)}`
            : 'Gelirin hepsi alınmış sayıldı',
        ]
      : []),
    ...(left.length
      ? [
          `Sayılmayan: ${listed(left.map(({ heading, amountMinor }) => ({ name: `“${heading}”`, minor: amountMinor })))}`,
        ]
      : []),
  ];
}

const columnsOf = ({ parts, isByRow }: ListReading): (ConfirmedColumn & { heading: string })[] =>
  parts.flatMap(({ headings, side, vat }) =>
    headings.map((heading) => ({
      heading,
      column: headingKey(heading),
      side: isByRow ? 'satir' : side,
      vat,
    })),
  );

/** Without last year's "2024 Satış" beside "2025 Satış". */
const uncountedOf = (reading: ListReading) => {
  const counted = new Set(columnsOf(reading).map(({ column }) => column));
  return reading.uncounted.filter(({ heading }) => !counted.has(headingKey(heading)));
};

/** What is read otherwise than its user has confirmed. */
function changesIn(
  reading: ListReading,
  confirmed: readonly ConfirmedColumn[],
  asked: readonly string[],
): string[] {
  const before = new Map(confirmed.map((one) => [one.column, one]));
  const counted = columnsOf(reading).flatMap(({ heading, column, side, vat }) => {
    const known = before.get(column);
    if (!known) return `“${heading}” ilk kez ${COUNTED[side]} sayıldı`;
    if (known.side !== side)
      return `“${heading}” ${COUNTED[side]} sayıldı, önceden ${COUNTED[known.side]} sayılmıştı`;
    // A month without VAT tells nothing of where it stands.
    return vat && known.vat !== vat
      ? `“${heading}” sütununun KDV’si ${VATS[vat].now}, önceden ${known.vat ? VATS[known.vat].before : 'KDV yoktu'}`
      : [];
  });
  const lost = uncountedOf(reading).flatMap(({ heading }) => {
    const known = before.get(headingKey(heading));
    return known && !asked.includes(heading)
      ? `“${heading}” sayılmadı, önceden ${COUNTED[known.side]} sayılmıştı`
      : [];
  });
  return [...new Set([...counted, ...lost])];
}

const isOfChoice =
  ({ chosen }: ListReading, kind: BookEntryKind | null) =>
  (one: ConfirmedReading): boolean =>
    one.kind === kind && one.chosen === chosen;

interface AskedReading {
  reading: ListReading;
  /** The kind that was chosen for the list. */
  kind: BookEntryKind | null;
  /** Whether its sales and purchases may have VAT. */
  isTaxed: boolean;
  /** The columns about which another question asks. */
  asked: readonly string[];
}

/** One question for a list's first month, and for one that is read otherwise than the months before. */
export function readingDoubts(
  { reading, kind, isTaxed, asked }: AskedReading,
  confirmed: readonly ConfirmedReading[],
): string[] {
  const before = confirmed.find(isOfChoice(reading, kind));
  const changes = before ? changesIn(reading, before.columns, asked) : [];
  if (!reading.parts.length || (before && !changes.length)) return [];
  return [
    [
      before
        ? `Bu liste önceki aylardan başka okundu: ${changes.join('; ')}.`
        : 'Bu sütunlar ilk kez geliyor; şöyle okundu:',
      ...linesOf(reading, isTaxed, asked),
      ADVICE,
    ].join('\n'),
  ];
}

/** What is confirmed once the list was imported; what this month's doesn't have stays as it was. */
export function withReading(
  { reading, kind }: Pick<AskedReading, 'reading' | 'kind'>,
  confirmed: readonly ConfirmedReading[],
): ConfirmedReading[] {
  const isOwn = isOfChoice(reading, kind);
  const before = new Map(confirmed.find(isOwn)?.columns.map((one) => [one.column, one]));
  for (const { column, side, vat } of columnsOf(reading))
    before.set(column, { column, side, vat: vat ?? before.get(column)?.vat ?? null });
  for (const { heading } of uncountedOf(reading)) before.delete(headingKey(heading));
  return [
    ...confirmed.filter((one) => !isOwn(one)),
    { kind, chosen: reading.chosen, columns: [...before.values()] },
  ];
}
