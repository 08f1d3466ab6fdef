import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import type {
  Letter,
  Payloads,
  RelatedRow,
  SupplierRow,
  VatMonthRow,
} from '#shared/denetim/audit/answers.ts';
import type { AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { DayBalances, YearLedger } from '#shared/vergi/adat/year.ts';
import type { RelatedPartyMark } from '../../uyum/thin-cap.ts';

/** A quarterly return stands under its last month and covers three. */
export type VatMonth = VatMonthRow & {
  covers: readonly string[];
  /** What the month before carried on, which its deductions include; none where nothing tells it. */
  devralinanMinor: number | null;
};

interface Listed {
  id: string;
  /** Taken from the ledger, not typed. */
  fromSystem: boolean;
}
export type Supplier = SupplierRow & Listed;
/** `inPartnerAccounts`: the amount is a balance of 331 or 431. */
export type RelatedParty = RelatedRow & Listed & { inPartnerAccounts: boolean };

/** What the user answered, overlaid by what the system knows. A block that nobody gave is absent. */
export interface AuditAnswers {
  kdv?: readonly VatMonth[];
  beyanUyum?: Payloads['beyan_uyum'];
  bankaPos?: Payloads['banka_pos'];
  sgk?: Payloads['sgk'];
  profil?: Payloads['profil'];
  uyum?: Payloads['uyum_sartlari'];
  kurgan?: Payloads['kurgan_anket'];
  tedarikci?: readonly Supplier[];
  iliskili?: readonly RelatedParty[];
  yazilar?: readonly (Letter & { id: string })[];
}

export type AnswerSources = Partial<Record<AuditInputKind, readonly SourceRef[]>>;

export interface AuditPeriod {
  year: number;
  interimMonths: number;
  startDate: string;
  endDate: string;
  /** The first day of its trial balance's turnovers: they may be those of its last months alone. */
  turnoversFrom: string;
  /** The books were begun amid the year, so that their turnovers may lack its earlier months. */
  mayLackFirstMonths?: boolean;
  /** It begins with its fiscal year. */
  opensYear: boolean;
  /** The last day for the yearly return of the fiscal year in which it lies. */
  returnDue: string;
  /** The day of the tax laws' values. */
  taxDay: string;
  label: string;
  /** Its months, where it is a part of its fiscal year. */
  partLabel: string | null;
}

interface PeriodLines {
  lines: readonly ParsedMizanLine[];
  label: string;
}

/** The amounts of the filed returns; what one doesn't state is unknown. */
export interface FiledReturns {
  /** A loss is negative. */
  ticariSonuc: Decimal | null;
  matrah: Decimal | null;
  /** Of the provisional return of just the audited part of a year. */
  donemMatrahi?: Decimal | null;
  /** Of the year's last provisional return, which covers the whole of it. */
  geciciMatrah: Decimal | null;
  /** The taxes of the returns that replaced one with more tax. */
  lowered: readonly ('kurumlar' | 'gecici' | 'kdv')[];
}

export interface AuditInput {
  today: string;
  period: AuditPeriod;
  company: { name: string; naceCode: string | null; companyType?: string };
  current: PeriodLines | null;
  /** What closed books earned before tax, as 590 or 591 and the tax provision tell it; only where nothing speaks against it. */
  closedProfit?: Decimal | null;
  /** The period with which this one is compared. */
  previous: (PeriodLines & { months: number }) | null;
  /** The end of the year before. */
  opening: PeriodLines | null;
  /** Its company was founded on this day of the fiscal year. */
  foundedOn?: string | null;
  /** Assets that came or left without money, as in a merger. */
  cashlessMoves?: readonly CashlessMove[];
  /** The accounts that the company marked as related parties. */
  marks?: readonly RelatedPartyMark[];
  /** Accounts of other receivables that another company of the group owes, whatever they are called. */
  sisterAccounts?: readonly string[] | undefined;
  /** What moved on the accounts of partners and marked persons since the fiscal year began. */
  partnerYear?: YearLedger | null;
  /** With what they stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[];
  beyanname: BeyannameMeta | null;
  filed?: FiledReturns;
  history: readonly { year: number; label: string; netResult: Decimal | null }[];
  sector: readonly {
    id: string;
    metricCode: string;
    year: number;
    average: Decimal | null;
    median: Decimal | null;
    source: string;
  }[];
  bankBalance: { total: Decimal; date: string; accountCount: number; sources: readonly SourceRef[] } | null;
  answers: AuditAnswers;
  answerSources: AnswerSources;
}
