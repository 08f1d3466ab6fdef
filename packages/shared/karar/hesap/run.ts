/*
 * Runs the calculator named by a request's kind and holds back results whose money is too large to
 * count exactly in kuruş. The kind picks a tool from a table, and the tool receives the input and
 * the environment unchanged. The money figures and money columns of its output are then checked
 * against one limit. Within the limit the output is passed on as it is; beyond it a failed output
 * with a single message takes its place.
 */
import { assetReturnTool } from '../araclar/asset-return.ts';
import { breakevenTool } from '../araclar/breakeven.ts';
import { currencyTool } from '../araclar/currency.ts';
import { discountTool } from '../araclar/discount.ts';
import { effectiveRateTool } from '../araclar/effective-rate.ts';
import { installmentTool } from '../araclar/installment.ts';
import { compoundInterestTool, simpleInterestTool } from '../araclar/interest.ts';
import { legalRateTool } from '../araclar/legal-rate.ts';
import { loanTool } from '../araclar/loan.ts';
import { loanComparisonTool } from '../araclar/loan-comparison.ts';
import { realReturnTool } from '../araclar/real-return.ts';
import { valueTool } from '../araclar/value.ts';
import { equivalenceTool } from '../muhendislik/equivalence.ts';
import { replacementTool } from '../muhendislik/replacement.ts';
import { seriesTool } from '../muhendislik/series.ts';
import { valuationChainTool } from '../muhendislik/valuation.ts';
import type { HesapInputs, HesapRequest } from './inputs.ts';
import type { HesapKind } from './kinds.ts';
import { failed, type HesapEnv, type HesapOutput } from './output.ts';

/**
 * The mapped type demands a tool for each kind and ties it to that kind's own input, which lets
 * `runHesap` call `TOOLS[kind]` without a cast.
 */
const TOOLS: { [Kind in HesapKind]: (input: HesapInputs[Kind], env: HesapEnv) => HesapOutput } = {
  basit_faiz: simpleInterestTool,
  bilesik_faiz: compoundInterestTool,
  efektif_faiz: effectiveRateTool,
  deger: valueTool,
  kredi: loanTool,
  kredi_karsilastirma: loanComparisonTool,
  taksit: installmentTool,
  iskonto: discountTool,
  basabas: breakevenTool,
  reel_getiri: realReturnTool,
  varlik_getiri: assetReturnTool,
  kur: currencyTool,
  yasal_oran: legalRateTool,
  ee_esdegerlik: equivalenceTool,
  ee_seriler: seriesTool,
  ee_degerleme: valuationChainTool,
  ee_yenileme: replacementTool,
};

/** Entries, exports and documents count in kuruş as safe integers. */
const LARGEST_AMOUNT = Math.floor(Number.MAX_SAFE_INTEGER / 100);

/**
 * Looks at figures with format `money` and at table columns of type `para`. Other figures add a
 * harmless 0, so a large count or ratio does not trip the limit.
 */
function overflows({ figures, tables }: HesapOutput): boolean {
  const amounts = [
    ...figures.flatMap(({ figure, format }) => (format === 'money' ? figure.value?.toNumber() : 0)),
    ...tables.flatMap(({ columns, rows }) =>
      columns.filter(({ type }) => type === 'para').flatMap(({ key }) => rows.map((row) => row[key])),
    ),
  ];
  // The limit is 90,071,992,547,409 in whole units. An empty cell becomes 0 or NaN and never
  // exceeds it, while a value beyond the range of a double becomes Infinity and does. `Math.abs`
  // catches large losses as well.
  return amounts.some((amount) => Math.abs(Number(amount)) > LARGEST_AMOUNT);
}

export function runHesap<Kind extends HesapKind>(
  { kind, input }: HesapRequest<Kind>,
  env: HesapEnv,
): HesapOutput {
  const out = TOOLS[kind](input, env);
  return overflows(out)
    ? failed(out, ['Sonuç gösterilemeyecek kadar büyük; oranı, birimini ve süreyi kontrol edin.'])
    : out;
}
