import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import type { ParameterReader } from '#shared/parametre/reader.ts';
import type { ComplianceStatus } from '#shared/uyum/compliance/status.ts';
import type { DayBalances, YearLedger } from '#shared/vergi/adat/year.ts';
import type { RelatedPartyMark } from '../thin-cap.ts';
import { unsureProfitOf } from './unsure-profit.ts';

/** The period that the tests judge. */
export interface TestedPeriod {
  lines: readonly ParsedMizanLine[];
  sheet: BalanceSheet;
  /** Why they aren't what the company had and owed. */
  withoutBalances?: string | null | undefined;
  /** What was sold in the last months whose cost isn't booked yet. */
  uncosted?: UncostedSales | null;
  openingLines?: readonly ParsedMizanLine[] | null;
  /** Theirs, where it has been built already. */
  openingSheet?: BalanceSheet | null | undefined;
  /** Its company was founded on this day of the fiscal year. */
  foundedOn?: string | null | undefined;
  declaration?: BeyannameMeta | null;
  companyType?: string | null;
  naceCode?: string | null | undefined;
  /** The accounts that the company marked as related parties. */
  marks?: readonly RelatedPartyMark[];
  /** What moved on the accounts of partners and marked persons since the fiscal year began. */
  partnerYear?: YearLedger | null;
  /** With what they stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[];
  /** The day of the tax laws' values, where the fiscal year ends in another calendar year. */
  taxDay?: string;
}

export interface Verdict {
  status: ComplianceStatus;
  resultText: string;
  detailLines: string[];
  action: string;
}

export interface ComplianceTest {
  code: string;
  name: string;
  basis: string;
  evaluate(period: TestedPeriod, ask: ParameterReader): Verdict;
}

export const COMPLETE_THE_DATA = 'Eksik veriyi tamamlayıp analizi yeniden çalıştırın.';

export const notComputable = (resultText: string, detailLines: string[] = []): Verdict => ({
  status: 'HESAPLANAMADI',
  resultText,
  detailLines,
  action: COMPLETE_THE_DATA,
});

export const outsideScope = (resultText: string): Verdict => ({
  status: 'UYGUN',
  resultText,
  detailLines: [],
  action: 'İşlem gerekmiyor.',
});

export const lackingParameters = (ask: ParameterReader, detailLines?: string[]): Verdict => {
  const lacking = ask
    .refs()
    .filter(({ status }) => status === 'YOK')
    .map(({ code }) => code);
  return notComputable(
    lacking.length
      ? `Test hesaplanamadı: dönem sonu için tanımlı olmayan parametre var (${lacking.join(', ')}).`
      : 'Test hesaplanamadı: parametrelerden birinin değeri sayı olarak okunamadı.',
    detailLines,
  );
};

/** "Uygun" stands only where a profit that isn't certain doesn't decide it, and says so itself where the missing cost still may. */
export function judgeBy(
  { evaluate }: Pick<ComplianceTest, 'evaluate'>,
  period: TestedPeriod,
  readerOf: () => ParameterReader,
  ask = readerOf(),
): Verdict {
  const verdict = evaluate(period, ask);
  // All tests weigh balances, and name them, unless their rule isn't made for the company.
  if (period.withoutBalances && verdict.detailLines.length) return notComputable(period.withoutBalances);
  const unsure = unsureProfitOf(period.lines, period.sheet, period.uncosted);
  if (!unsure) return verdict;
  const { reason, sheetWithout, sheetAtWorst } = unsure;
  const detailLines = [...verdict.detailLines, reason];
  const turnsBy = (sheet: BalanceSheet) =>
    verdict.status === 'UYGUN' && evaluate({ ...period, sheet }, readerOf()).status !== 'UYGUN';
  if (turnsBy(sheetWithout)) return notComputable(reason, detailLines);
  return turnsBy(sheetAtWorst)
    ? { ...verdict, resultText: `${verdict.resultText} ${reason}`, detailLines }
    : { ...verdict, detailLines };
}

export function totalsOf(sheet: BalanceSheet) {
  const shortTerm = sectionTotal(sheet, 'KVYK');
  return {
    assets: sheet.totalAssets,
    current: sectionTotal(sheet, 'DONEN'),
    equity: sectionTotal(sheet, 'OZKAYNAK'),
    shortTerm,
    liabilities: shortTerm.plus(sectionTotal(sheet, 'UVYK')),
  };
}
