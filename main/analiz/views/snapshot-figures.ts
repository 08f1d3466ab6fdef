import { toMoney } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { BASE_AMOUNTS, type BaseKey, type RatioSnapshot } from '#shared/oran/snapshot/amounts.ts';
import { capitalized } from '#shared/text/folding.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';

/** What a run keeps of its period's amounts; older runs lack some, and a comparison may have no run at all. */
export type StoredSnapshot = Partial<RatioSnapshot> | null | undefined;

export const amountLabel = (key: BaseKey): string => capitalized(BASE_AMOUNTS[key]);

export function snapshotValue(snapshot: StoredSnapshot, key: BaseKey, label = amountLabel(key)): Figure {
  const value = snapshot?.[key];
  return value
    ? figure(value, snapshot.sources?.[key], { unit: 'para' })
    : missing(`${label} bu dönemde hesaplanamadı.`, [], [label], 'para');
}

export const snapshotFigure = (snapshot: StoredSnapshot, key: BaseKey, label?: string): FigureDto =>
  toFigureDto(snapshotValue(snapshot, key, label));

/** `a` less all the others; missing as soon as one of them is. */
export function difference(a: Figure, b: Figure, label: string, ...further: readonly Figure[]): Figure {
  const taken = [b, ...further];
  const sources = [a, ...taken].flatMap((part) => part.sources);
  let value = a.value;
  for (const part of taken) value = value && part.value && value.minus(part.value);
  return value
    ? figure(toMoney(value), sources, { unit: 'para' })
    : missing(
        `${label} hesaplanamadı; bileşenlerden biri eksik.`,
        [...a.sources, ...b.sources],
        [label],
        'para',
      );
}

const SPREAD_KEYS = [
  'hazirDegerler',
  'menkulKiymetler',
  'ticariAlacak',
  'stoklar',
  'donen',
  'aktif',
  'kvyk',
  'uvyk',
  'finansalBorc',
  'ozkaynak',
  'netSales',
  'smm',
  'operatingProfit',
  'financeExpense',
  'profitBeforeTax',
  'netProfit',
] as const satisfies readonly BaseKey[];

/** The amounts that a bank writes into its own form; those of the run beside it when there is one. */
export const spreadFigures = (current: StoredSnapshot, previous: StoredSnapshot, compared: boolean) =>
  SPREAD_KEYS.map((key) => ({
    key,
    label: amountLabel(key),
    current: snapshotFigure(current, key),
    previous: compared ? previousFigure(previous, key) : null,
  }));

const previousFigure = (snapshot: StoredSnapshot, key: BaseKey): FigureDto =>
  snapshot?.[key]
    ? snapshotFigure(snapshot, key)
    : toFigureDto(missing('Önceki dönemde yok.', [], [], 'para'));
