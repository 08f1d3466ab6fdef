// Whoever brings a list for the first time is told as what its amounts were read. The same reading isn't asked about again.

import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import type { BookEntryKind } from '../../entries.ts';
import { headingKey, isOneColumn } from '../headings/column-questions.ts';
import { type ConfirmedSide, withSides } from './confirmed-columns.ts';
import {
  type ListReading,
  READ_SIDES,
  type ReadPart,
  type ReadSide,
  SIDE_NAMES,
  type VatPlace,
} from './list-reading.ts';
import type { MoneyColumn } from './money-columns.ts';

/** What counts of a column on one side, as its user has confirmed it; a bank's amounts count on both. */
export interface ConfirmedColumn {
  column: string;
  side: ReadSide;
  isMinus: boolean;
  vat: VatPlace | null;
}

/** What was confirmed of a list, by the kind and the column that were chosen for it. */
export interface ConfirmedReading {
  kind: BookEntryKind | null;
  chosen: string | null;
  columns: ConfirmedColumn[];
  /** Whether the list told what of its income had come, or all of it counted. */
  isReceiptTold?: boolean | undefined;
  /** As what all of its columns of money counted, where its user could choose that. */
  sides?: ConfirmedSide[];
}

const ADVICE =
  'Yanlışsa Geri’ye basıp sütunları seçin ya da dosyadaki başlığı düzeltip (“Satış (KDV dahil)”, “Kargo gideri”) yeniden seçin.';
const CHOICE = 'Yanlışsa sütunun ne olduğunu aşağıda seçin';
const VAT_ADVICE = '; KDV’si yanlışsa dosyadaki başlığına “(KDV dahil)” ekleyip yeniden seçin';
const LOWERED: Readonly<Record<ReadSide, string>> = { gelir: 'gelirden', gider: 'giderden' };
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
  { parts, uncounted, contained, received }: ListReading,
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
    ...(contained.length
      ? [`Bunların parçası, vergisi ya da toplamı: ${contained.map((heading) => `“${heading}”`).join(', ')}`]
      : []),
  ];
}

interface ReadColumn extends ConfirmedColumn {
  heading: string;
  minor: number;
}

const columnsOf = ({ parts }: ListReading): ReadColumn[] =>
  parts.flatMap(({ headings, side, isMinus, vat, shownMinor }) =>
    headings.map((heading) => ({
      heading,
      column: headingKey(heading),
      side,
      isMinus,
      vat,
      minor: shownMinor,
    })),
  );

/** What comes in has no minus where what goes out has one. */
const areAlike = (one: ConfirmedColumn, other: ConfirmedColumn): boolean =>
  one.column === other.column && one.isMinus === other.isMinus;
const areSame = (one: ConfirmedColumn, other: ConfirmedColumn): boolean =>
  areAlike(one, other) && one.side === other.side;

/** The other side on which all of a column has counted. */
const turnedFrom = (
  own: ReadColumn,
  now: readonly ReadColumn[],
  confirmed: readonly ConfirmedColumn[],
): ConfirmedColumn | undefined => {
  const before = confirmed.filter((one) => areAlike(one, own));
  return before.some((one) => now.some((other) => areSame(one, other))) ? undefined : before[0];
};

/** Without last year's "2024 Satış" beside "2025 Satış". */
const uncountedOf = (reading: ListReading) => {
  const counted = new Set(columnsOf(reading).map(({ column }) => column));
  return reading.uncounted.filter(({ heading }) => !counted.has(headingKey(heading)));
};

/** What is read otherwise than its user has confirmed. */
function changesIn(
  reading: ListReading,
  { columns, isReceiptTold }: Pick<ConfirmedReading, 'columns' | 'isReceiptTold'>,
  { asked, said = [], unknown = [] }: Pick<AskedReading, 'asked' | 'said' | 'unknown'>,
): string[] {
  const now = columnsOf(reading);
  const sidesOf = (column: string) => [
    ...new Set(columns.flatMap((one) => (one.column === column ? one.side : []))),
  ];
  const counted = now.flatMap((own) => {
    const { heading, column, side, vat, minor } = own;
    if (said.includes(heading)) return [];
    // "Gider" tells its side itself.
    // A column that is called by its month alone comes as "Tutar" once another month stands beside it.
    if (column === 'tutar' && sidesOf('').includes(side)) return [];
    if (!sidesOf(column).length)
      return vat || !column.split(' ').includes(side) ? `“${heading}” ilk kez ${side} sayıldı` : [];
    const turned = turnedFrom(own, now, columns);
    if (turned) return `“${heading}” ${side} sayıldı, önceden ${turned.side} sayılmıştı`;
    const known = columns.find((one) => areSame(one, own));
    if (!known)
      return reading.isByRow || !columns.some((one) => areAlike(one, own))
        ? []
        : `“${heading}” sütununda ${formatMoneyMinor(Math.abs(minor))} ${minor < 0 ? `${LOWERED[side]} düşüldü` : `${side} sayıldı`}, önceden hepsi ${sidesOf(column).join()} sayılmıştı`;
    // A month without VAT tells nothing of where it stands.
    return vat && known.vat !== vat
      ? `“${heading}” sütununun KDV’si ${VATS[vat].now}, önceden ${known.vat ? VATS[known.vat].before : 'KDV yoktu'}`
      : [];
  });
  const lost = uncountedOf(reading).flatMap(({ heading }) => {
    const sides = sidesOf(headingKey(heading));
    return sides.length && ![...asked, ...said].includes(heading)
      ? `“${heading}” sayılmadı, önceden ${sides.join(' ya da ')} sayılmıştı`
      : [];
  });
  const left = reading.uncounted.flatMap(({ heading }) =>
    unknown.includes(heading) && ![...asked, ...said].includes(heading)
      ? `“${heading}” ilk kez geldi, sayılmadı`
      : [],
  );
  const { isTold, owedMinor } = reading.received ?? {};
  const received =
    isReceiptTold && isTold === false
      ? ['gelirin hepsi alınmış sayıldı, önceden ne kadarının alındığı listeden okunmuştu']
      : isReceiptTold === false && owedMinor
        ? ['gelirin bir kısmı daha alınmamış sayıldı, önceden hepsi alınmış sayılmıştı']
        : [];
  return [...new Set([...counted, ...lost, ...left, ...received])];
}

const isOfChoice =
  ({ chosen }: ListReading, kind: BookEntryKind | null) =>
  (one: ConfirmedReading): boolean =>
    one.kind === kind && isOneColumn(one.chosen, chosen);

/**
 * What holds for a list of this kind; null where it comes for the first time. A list that tells the side of each row needs a
 * kind only in months that have one side.
 */
function confirmedFor(
  reading: ListReading,
  kind: BookEntryKind | null,
  confirmed: readonly ConfirmedReading[],
): Pick<ConfirmedReading, 'columns' | 'isReceiptTold'> | null {
  const { columns: own, isReceiptTold } = confirmed.find(isOfChoice(reading, kind)) ?? {};
  const others = confirmed.flatMap((one) =>
    isOneColumn(one.chosen, reading.chosen) && one.kind !== kind && (one.kind === null || kind === null)
      ? one.columns
      : [],
  );
  return own || others.length
    ? {
        columns: [...(own ?? []), ...others.filter((one) => !own?.some((known) => areAlike(known, one)))],
        isReceiptTold,
      }
    : null;
}

interface AskedReading {
  reading: ListReading;
  /** With the rows that are left out: without them a column may have nothing. */
  whole?: ListReading | undefined;
  /** The kind that was chosen for the list. */
  kind: BookEntryKind | null;
  /** Whether its sales and purchases may have VAT. */
  isTaxed: boolean;
  /** The columns about which another question asks. */
  asked: readonly string[];
  /** The columns of which its user may choose in the window what they are. */
  choices?: readonly MoneyColumn[];
  /** The columns of which he has just told it. */
  said?: readonly string[];
  /** Those that earlier months didn't have. */
  unknown?: readonly string[];
}

/** Whether a list of this kind comes for the first time. */
export const isFirstReading = (
  { reading, kind }: Pick<AskedReading, 'reading' | 'kind'>,
  confirmed: readonly ConfirmedReading[],
): boolean => reading.parts.length > 0 && confirmedFor(reading, kind, confirmed) === null;

/** With all columns that its user may choose: the readers say nothing of what is no money by its name. */
function withChoices(reading: ListReading, choices: readonly MoneyColumn[]): ListReading {
  const told = new Set([
    ...reading.parts.flatMap(({ headings }) => headings),
    ...reading.uncounted.map(({ heading }) => heading),
    ...reading.contained,
  ]);
  const others = choices.filter(
    ({ heading, side, amountMinor }) => side === 'sayilmaz' && amountMinor && !told.has(heading),
  );
  return others.length ? { ...reading, uncounted: [...reading.uncounted, ...others] } : reading;
}

/** A bank's statement with one column of money: each row's sign tells its side, and there is no VAT in it. */
const tellsItself = ({ isOfMoney, parts, uncounted, contained }: ListReading): boolean =>
  isOfMoney &&
  !uncounted.length &&
  !contained.length &&
  new Set(parts.flatMap(({ headings }) => headings)).size === 1 &&
  parts.every(({ vatMinor, withheldMinor }) => !vatMinor && !withheldMinor);

/** One question for a list's first month, and for one that is read otherwise than the months before. */
export function readingDoubts(
  { reading, whole = reading, kind, isTaxed, choices = [], ...columns }: AskedReading,
  confirmed: readonly ConfirmedReading[],
): string[] {
  const before = confirmedFor(reading, kind, confirmed);
  const changes = before ? changesIn(whole, before, columns) : [];
  if (!reading.parts.length || (before ? !changes.length : tellsItself(reading))) return [];
  return [
    [
      before
        ? `Bu liste önceki aylardan başka okundu: ${changes.join('; ')}.`
        : 'Bu sütunlar ilk kez geliyor; şöyle okundu:',
      // Where he confirms them all at once, none is missing.
      ...linesOf(withChoices(reading, choices), isTaxed, choices.length ? [] : columns.asked),
      choices.length ? `${CHOICE}${isTaxed ? VAT_ADVICE : ''}.` : ADVICE,
    ].join('\n'),
  ];
}

/** What is confirmed once the list was imported; what this month's doesn't have stays as it was. */
export function withReading(
  { reading, kind }: Pick<AskedReading, 'reading' | 'kind'>,
  confirmed: readonly ConfirmedReading[],
  chosen: readonly MoneyColumn[] = [],
): ConfirmedReading[] {
  const isOwn = isOfChoice(reading, kind);
  const known = confirmed.find(isOwn);
  const before = known?.columns ?? [];
  const isReceiptTold = reading.received?.isTold ?? known?.isReceiptTold;
  const now = columnsOf(reading);
  const lost = new Set(uncountedOf(reading).map(({ heading }) => headingKey(heading)));
  const columns = now.map(({ column, side, isMinus, vat, ...own }) => ({
    column,
    side,
    isMinus,
    vat: vat ?? before.find((one) => areSame(one, { column, side, isMinus, vat, ...own }))?.vat ?? null,
  }));
  const stillHold = before.filter(
    (one) =>
      !lost.has(one.column) &&
      !now.some(
        (own) =>
          areSame(own, one) ||
          (!reading.isByRow && areAlike(own, one) && turnedFrom(own, now, before) !== undefined),
      ),
  );
  const sides = withSides(chosen, known?.sides);
  return [
    ...confirmed.filter((one) => !isOwn(one)),
    {
      kind,
      chosen: reading.chosen,
      columns: [...stillHold, ...columns],
      ...(isReceiptTold !== undefined && { isReceiptTold }),
      ...(sides.length && { sides }),
    },
  ];
}
