import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';

/** A heading, an item, or a total. */
export type CashflowLineKind = 'BASLIK' | 'KALEM' | 'TOPLAM';

export interface CashflowLine {
  kind: CashflowLineKind;
  label: string;
  amount: Decimal | null;
  note: string | null;
  /** The changes of account groups behind the amount. */
  sources: readonly SourceRef[];
}

/** What the books tell beside the two balance sheets. */
export interface BookedAmount {
  value: Decimal;
  sources: readonly SourceRef[];
}

/** The cash flow of a period by the indirect method. */
export interface IndirectCashflow {
  available: boolean;
  /** Why there is none. */
  reason: string | null;
  lines: readonly CashflowLine[];
  /** None of a flow that can't be told from the others. */
  faaliyetNakit: Decimal | null;
  yatirimNakit: Decimal | null;
  finansmanNakit: Decimal | null;
  figures: { faaliyet: Figure; yatirim: Figure; finansman: Figure };
  /** What exchange rates alone added to the cash or took off it. */
  kurEtkisi: Decimal | null;
  /** The change of cash between the two balance sheets. */
  bilancoNakitDegisimi: Decimal | null;
  /** What the statement and that change differ by. */
  fark: Decimal | null;
  yorum: readonly string[];
}
