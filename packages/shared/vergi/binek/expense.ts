import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { NumberedYears } from '../../sirket/periods/fiscal-year.ts';
import { toplam } from '../hesap/arithmetic.ts';
import type { Kaynaklar, VergiHesap } from '../hesap/context.ts';
import { formatKurus } from '../hesap/texts.ts';
import { type JournalAmount, tutarDeger } from '../yevmiye/amounts.ts';
import { alacak, borc, type JournalEntryDefinition, type JournalLineSpec } from '../yevmiye/build.ts';
import { JOURNAL_BASIS } from '../yevmiye/texts.ts';
import type { BinekArac, BinekGirdisi, BinekTercihleri } from './input.ts';

export const BINEK_GIDER_ADLARI = {
  kira: 'Kira',
  cariGider: 'Cari giderler',
  mtv: 'Motorlu taşıtlar vergisi',
  otvKdv: 'Gider yazılan ÖTV ve KDV',
  amortisman: 'Amortisman',
} as const;

/** One expense of a car in the year, in its two parts. */
export interface BinekGideri {
  tur: keyof typeof BINEK_GIDER_ADLARI;
  indirilebilir: Decimal | null;
  kkeg: Decimal | null;
  sources: Kaynaklar;
}

/** One car within its calculation. */
export interface AracBaglami {
  h: VergiHesap;
  girdi: BinekGirdisi;
  /** The fiscal years, numbered on from the one that is calculated. */
  donemler: NumberedYears;
  arac: BinekArac;
  index: number;
  /** The car's name with a colon. */
  prefix: string;
}

export const tutar = (value: Decimal | null, label: string): JournalAmount =>
  tutarDeger(value, label, 'gerekli had ya da oran bilinmiyor');

/** The debit side of an expense with a non-deductible part; the caller adds what it is paid from. */
export function giderVeKkeg(
  { giderHesabi, kkegIzleme }: BinekTercihleri,
  gider: Decimal | null,
  kkeg: Decimal | null,
  kkegNotu: string,
): JournalLineSpec[] {
  const barred = tutar(kkeg, 'Kanunen kabul edilmeyen kısım');
  const note = kkeg?.greaterThan(ZERO)
    ? `Bunun ${formatKurus(kkeg)} TL'si KKEG; nazım hesapta izlenir.`
    : undefined;
  const lines =
    kkegIzleme === 'nazim'
      ? [
          borc(giderHesabi, tutar(toplam(gider, kkeg), 'Gider'), note),
          borc('950', barred, kkegNotu),
          alacak('951', barred),
        ]
      : [borc(giderHesabi, tutar(gider, 'İndirilebilir gider')), borc('689', barred, kkegNotu)];
  return lines.filter(({ amount }) => !amount.value?.isZero());
}

export const binekMaddesi = (
  key: string,
  title: string,
  description: string,
  date: string | null,
  lines: readonly JournalLineSpec[],
): JournalEntryDefinition => ({
  key,
  title,
  description,
  date,
  basis: JOURNAL_BASIS.binekOto,
  lines: () => lines,
});
