import type { Decimal } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';

export interface CashMovement {
  date: string;
  voucherNo: string | null;
  description: string | null;
  debit: Decimal;
  credit: Decimal;
}

/** What the journal and the trial balance tell of the cash account. */
export interface CashInput {
  kasaSatirSayisi: number;
  /** Days with movements, in order. */
  gunler: readonly { date: string; debit: Decimal; credit: Decimal; lineCount: number }[];
  enYuksek: readonly CashMovement[];
  /** None where there is no trial balance or it has no such account. */
  mizanKasaBakiyesi: Decimal | null;
  aktifToplami: Decimal | null;
  mizanOrtakAlacak: Decimal | null;
  /** Debits of partner accounts on vouchers that also touch the cash account. */
  kasaIleOrtakFis: { adet: number; tutar: Decimal };
  sources: readonly SourceRef[];
}

export const SEVERITIES = ['bilgi', 'dikkat', 'yuksek', 'kritik'] as const;
export type Severity = (typeof SEVERITIES)[number];

export interface CashFinding {
  kod: string;
  ciddiyet: Severity;
  baslik: string;
  aciklama: string;
  dayanak: string;
}

export interface CashMonth {
  /** Year-month. */
  ay: string;
  borc: Decimal;
  alacak: Decimal;
  hareketSayisi: number;
  aySonuBakiye: Decimal;
  enDusukBakiye: Decimal;
  eksiGunSayisi: number;
}

export const CASH_FIGURES = [
  'hareketGunSayisi',
  'eksiBakiyeGunSayisi',
  'enDusukBakiye',
  'enYuksekBakiye',
  'yilSonuBakiyesi',
  'yevmiyeMizanFarki',
  'aktifOrani',
  'ortakAlacakBakiyesi',
  'kasaIleOrtakFisTutari',
  'kasaIleOrtakFisAdedi',
] as const;

export interface CashAnalysis extends Record<'kasaSatirSayisi' | (typeof CASH_FIGURES)[number], Figure> {
  uygulanabilir: boolean;
  neden: string | null;
  enDusukBakiyeTarihi: string | null;
  enYuksekBakiyeTarihi: string | null;
  eksiGunler: readonly { tarih: string; bakiye: Decimal }[];
  /** There are more negative days than are listed. */
  eksiGunlerKesildi: boolean;
  aylar: readonly CashMonth[];
  enYuksek: readonly CashMovement[];
  bulgular: readonly CashFinding[];
  /** What the analysis can't tell. */
  sinirlar: readonly string[];
}

/** The analysis of a journal on which it can't run: its figures wait for information and are never zero. */
export function uygulanamazKasa(
  neden: string,
  { kasaSatirSayisi, sources }: Pick<CashInput, 'kasaSatirSayisi' | 'sources'>,
): CashAnalysis {
  const unknown = missing(neden, sources);
  return {
    uygulanabilir: false,
    neden,
    kasaSatirSayisi: figure(kasaSatirSayisi, sources, { unit: 'adet' }),
    hareketGunSayisi: unknown,
    eksiBakiyeGunSayisi: unknown,
    enDusukBakiye: unknown,
    enYuksekBakiye: unknown,
    yilSonuBakiyesi: unknown,
    yevmiyeMizanFarki: unknown,
    aktifOrani: unknown,
    ortakAlacakBakiyesi: unknown,
    kasaIleOrtakFisTutari: unknown,
    kasaIleOrtakFisAdedi: unknown,
    enDusukBakiyeTarihi: null,
    enYuksekBakiyeTarihi: null,
    eksiGunler: [],
    eksiGunlerKesildi: false,
    aylar: [],
    enYuksek: [],
    bulgular: [],
    sinirlar: [],
  };
}
