import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import type { NetResultSource } from '#shared/analiz/tablolar/balance/net-result.ts';
import { debitSum } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, toRatio } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { TaxRiskDefinition, TaxRiskLevel } from '#shared/uyum/tax-risk/definitions.ts';
import type { PartnerInterest } from '../../kapanis/items/partners.ts';
import type { thinCapOf } from '../tests/equity-tests.ts';

export interface TaxRiskContext {
  lines: readonly ParsedMizanLine[];
  statement: BalanceSheet;
  netResult: Decimal | null;
  netResultSource: NetResultSource;
  /** Why there is none. */
  noResultReason: string;
  /** Null when the earlier trial balance isn't loaded or doesn't tell it. */
  earlierResult: Decimal | null;
  /** The period ends with the fiscal year, whose result is declared. */
  closesYear: boolean;
  /** Likewise: the VAT with which the year began. */
  earlierCarriedVat: Decimal | null;
  /** As the compliance test judges it; null without its coefficient. */
  thinCap: ReturnType<typeof thinCapOf>;
  /** What partners owed over the year, and whether its interest is booked. */
  partnerInterest: PartnerInterest;
  /** Accounts of other receivables that another company of the group owes, whatever they are called. */
  sisterAccounts?: readonly string[] | undefined;
  companyType?: string | null | undefined;
  naceCode?: string | null | undefined;
  params: Record<
    'ortuluSermayeKati' | 'fgkOrani' | 'ttkYari' | 'ttkUcteIki' | 'supheliAlacakSiniri',
    Decimal | null
  >;
}

export interface TaxRiskItem extends Pick<TaxRiskDefinition, 'code' | 'name' | 'basis'> {
  status: 'CALCULATED' | 'INSUFFICIENT_DATA';
  riskLevel: TaxRiskLevel;
  value: Decimal | null;
  valueText: string;
  thresholdText: string;
  message: string;
  recommendation: string;
  detail?: { tutar: string; oran: string };
  figure: Figure;
  /** Another trial balance would tell it; what lacks only a denominator waits for nothing. */
  awaitsBooks?: true;
}

export const sumByPrefix = debitSum;

type Reading = Pick<
  TaxRiskItem,
  'riskLevel' | 'valueText' | 'message' | 'recommendation' | 'figure' | 'detail'
> & { thresholdText?: string };

export const itemOf = (
  { code, name, basis, thresholds }: TaxRiskDefinition,
  reading: Reading,
): TaxRiskItem => ({
  code,
  name,
  basis,
  thresholdText: thresholds.note,
  value: reading.figure.value,
  status: reading.riskLevel === 'VERI_YOK' ? 'INSUFFICIENT_DATA' : 'CALCULATED',
  ...reading,
});

export const insufficient = (
  definition: TaxRiskDefinition,
  message: string,
  sources: readonly SourceRef[] = [],
): TaxRiskItem =>
  itemOf(definition, {
    riskLevel: 'VERI_YOK',
    valueText: 'Hesaplanamadı',
    message,
    recommendation: 'Eksik veriyi tamamlayıp analizi yeniden çalıştırın (1 eksik veri kaynağı).',
    figure: missing(`${definition.name}: ${message}`, sources, [definition.name], 'oran'),
  });

/** The rule behind the signal isn't made for this company. */
export const outsideRule = (definition: TaxRiskDefinition, message: string): TaxRiskItem =>
  itemOf(definition, {
    riskLevel: 'DUSUK',
    valueText: 'Kapsam dışı',
    message,
    recommendation: 'İşlem gerekmiyor.',
    figure: missing(message, [], [], 'oran'),
  });

export function levelByRatio(
  ratio: Decimal,
  { thresholds: { ortaMin, yuksekMin } }: TaxRiskDefinition,
): TaxRiskLevel {
  if (yuksekMin !== undefined && ratio.gte(yuksekMin)) return 'YUKSEK';
  return ortaMin !== undefined && ratio.gte(ortaMin) ? 'ORTA' : 'DUSUK';
}

export const ratioFigure = (ratio: Decimal, sources: readonly SourceRef[] = []): Figure =>
  figure(toRatio(ratio), sources, { unit: 'oran' });
