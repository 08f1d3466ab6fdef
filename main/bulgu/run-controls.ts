import type { Db } from '../db/connection.ts';
import type { AnalysisRunRow } from '../db/stores/analiz/analysis-runs.ts';
import type { CompanyRow } from '../db/stores/sirket/companies.ts';
import type { FiscalPeriodRow } from '../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../router/context.ts';

/** What a screen finds in a period's latest analysis. The program finds it too, whether the screen is opened or not. */
export interface RunControl {
  ad: string;
  /** What the control reads beside the run, or something that changes with it. */
  okunan?(books: { db: Db; company: CompanyRow; period: FiscalPeriodRow }): unknown;
  /** Computes what takes long; what it gives then records the findings in a transaction, as the screen does. */
  hazirla(run: AnalysisRunRow, ctx: HandlerContext): (() => unknown) | Promise<() => unknown>;
}

const controls = new Map<string, RunControl>();

/** The services of every core offer the same ones. */
export const offerRunControl = (control: RunControl): void => void controls.set(control.ad, control);

export const runControls = (): RunControl[] => [...controls.values()];
