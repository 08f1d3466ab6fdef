import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { ClosingCode, ClosingQualityLevel, ClosingStatus } from '#shared/kapanis/closing-checklist.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { DayBalances, YearLedger } from '#shared/vergi/adat/year.ts';
import type { KurDegerlemeOzeti } from './kur-degerleme/revaluation.ts';

/** The buying rate that counts at the end of the period. */
export interface ClosingFxRate {
  id: string;
  currency: string;
  /** Lira for one unit. */
  rate: Decimal;
  rateDate: string;
  source: string;
}

export interface ChecklistInput {
  /** One level of accounts: no line holds another's amount. */
  lines: readonly ParsedMizanLine[];
  period: {
    year: number;
    months: number;
    endDate: string;
    /** It ends its fiscal year, however few months that has. */
    closesYear: boolean;
  };
  /** The end of the year before. */
  openingLines: readonly ParsedMizanLine[] | null;
  /** Assets that came or left without money, as in a merger. */
  cashlessMoves?: readonly CashlessMove[];
  /** What was sold in the last months whose cost isn't booked yet. */
  uncosted?: UncostedSales | null;
  fxRates: readonly ClosingFxRate[];
  parameters: ParameterSet;
  /** What incentives take off the year's earnings before they are taxed. */
  reliefs?: Decimal;
  companyType?: string | undefined;
  naceCode?: string | null | undefined;
  /** The day of the tax laws' values, where the fiscal year ends in another calendar year. */
  taxDay?: string;
  /** What moved on the partners' accounts since the fiscal year began. */
  partnerYear?: YearLedger | null;
  /** With what those accounts stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[];
  /** Accounts of other receivables that another company of the group owes, whatever they are called. */
  sisterAccounts?: readonly string[] | undefined;
  /** The books began without their balances: an account that lacks one may well have had it. */
  lacksOpening?: boolean;
  /** With the foreign amounts that the user entered. */
  revaluation?: KurDegerlemeOzeti | null;
  /** As the books' vouchers show them. */
  revaluedLoans?: readonly RevaluedLoan[];
}

export interface ChecklistItem {
  code: ClosingCode;
  title: string;
  status: ClosingStatus;
  statusLabel: string;
  message: string;
  basis: string;
  recommendation: string;
  /** The amount on which the check rests. */
  evidence: Figure;
  /** What the entry does to the statements. */
  impact: Figure | null;
  impactLabel: string | null;
}

export type ChecklistCounts = Record<ClosingStatus, number>;

export interface ChecklistQuality {
  level: ClosingQualityLevel;
  headline: string;
  /** Titles of the entries that are missing. */
  openItems: string[];
}

export interface Checklist {
  interim: boolean;
  months: number;
  items: ChecklistItem[];
  counts: ChecklistCounts;
  quality: ChecklistQuality;
  note: string;
}
