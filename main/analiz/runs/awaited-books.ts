import type { Db } from '../../db/connection.ts';
import { type AnalysisRunRow, newerDraftTrialBalance } from '../../db/stores/analiz/analysis-runs.ts';
import { correctedBooks } from './corrected-books.ts';

const NEWER_BOOKS =
  'Son analizden sonra daha yeni bir mizan geldi; tutar onu içermez. Önce analizi yenileyin.';

/** Why what a run says outside its own screens may be others by now: later books wait for their analysis, or corrected it. */
export const outdatedByBooks = (
  db: Db,
  { companyId, periodId, trialBalanceId }: Pick<AnalysisRunRow, 'companyId' | 'periodId' | 'trialBalanceId'>,
): string | null =>
  newerDraftTrialBalance(db, companyId, periodId) ? NEWER_BOOKS : correctedBooks(db, trialBalanceId);
