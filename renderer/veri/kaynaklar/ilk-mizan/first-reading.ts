// The first trial balance of a new source: preview, comparison, sync and analysis.
import { useState } from 'react';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { ExcelVerification, TrialBalancePreview } from '#shared/contracts/kaynak/kesif.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call } from '../../../app/api/call.ts';
import type { KaynakJob } from '../use-kaynak-job.ts';
import { wholeYear } from '../yedek/backup-flow.ts';

/** What the step has found of one source. */
export interface FirstReading {
  preview?: Pick<TrialBalancePreview, 'totals'> & { accounts: number };
  /** Of the last preview or sync. */
  warnings?: readonly string[];
  comparison?: ExcelVerification['summary'];
  /** Why there is no preview or no trial balance. */
  error?: string | null;
  /** The user took the source out of the sync. */
  leftOut?: boolean;
  trialBalanceId?: string;
  /** "ok", or why it did not run. */
  analysis?: string | null;
}
export type FirstReadings = Readonly<Record<string, FirstReading>>;

/** Kept by the step's host, so that they outlast a visit to another step. */
export function useFirstReadings() {
  const [readings, setReadings] = useState<FirstReadings>({});
  return {
    readings,
    onReading: (id: string, found: FirstReading) =>
      setReadings((all) => ({ ...all, [id]: { ...all[id], ...found } })),
    forget: () => setReadings({}),
  };
}

export function readingCounts(readings: FirstReadings): { trialBalances: number; analyses: number } {
  const all = Object.values(readings);
  return {
    trialBalances: all.filter(({ trialBalanceId }) => trialBalanceId).length,
    analyses: all.filter(({ analysis }) => analysis === 'ok').length,
  };
}

/** A year's database is read into the whole year, also where the company has interim periods of it. */
export function periodFor(year: number | null, periods: readonly FiscalPeriod[]): FiscalPeriod | undefined {
  if (year === null) return periods.find(({ status }) => status === 'acik') ?? periods[0];
  return wholeYear(periods, year) ?? periods.find((period) => period.year === year);
}

export interface SourceWork {
  source: DataSource;
  year: number | null;
  run: KaynakJob['run'];
}

const RULES = { openingRule: 'devir', closingRule: 'haric' } as const;
const PROFILE_NAME_LENGTH = 120;

async function rangeOf({ source: { id, companyId }, year }: SourceWork) {
  const period = periodFor(year, await call('periods.list', { companyId }));
  if (!period)
    throw new ZvError('DOGRULAMA', 'Bu kaynağın yılına uyan dönem yok; Veri > Şirketler ekranında ekleyin.');
  return {
    periodId: period.id,
    range: { sourceId: id, periodStart: period.startDate, periodEnd: period.endDate, ...RULES },
  };
}

/** By the source as it is stored: the steps before this one have changed it. */
async function giveMapping({ id: sourceId, companyId }: DataSource): Promise<void> {
  const source = (await call('kaynak.liste', { companyId })).find(({ id }) => id === sourceId);
  if (!source || source.profileId) return;
  const { mapping } =
    (await call('kaynak.profiller', {})).find(
      (profile) => profile.source === 'yerlesik' && profile.program === source.program,
    ) ?? {};
  if (!mapping)
    throw new ZvError(
      'DOGRULAMA',
      source.program === 'zirve'
        ? 'Yerleşik Zirve profilinde eşleme bulunamadı.'
        : 'Bu programın hazır eşlemesi yok; eşlemeyi Veri > Kaynaklar ekranında yapın.',
    );
  await call('kaynak.eslemeKaydet', {
    sourceId,
    version: source.version,
    name: `${source.name} eşlemesi`.slice(0, PROFILE_NAME_LENGTH),
    mapping,
  });
}

export async function previewSource(work: SourceWork): Promise<FirstReading> {
  const { range } = await rangeOf(work);
  await work.run('kurulum-kesif', (jobId) => call('kaynak.kesif', { sourceId: range.sourceId, jobId }));
  await giveMapping(work.source);
  const { totals, warnings, lines } = await work.run('kurulum-mizan', (jobId) =>
    call('kaynak.mizanOnizle', { ...range, jobId }),
  );
  return { warnings, preview: { totals, accounts: lines.filter(({ isLeaf }) => isLeaf).length } };
}

export async function verifySource(work: SourceWork): Promise<FirstReading> {
  const { range } = await rangeOf(work);
  const answer = await work.run('kurulum-excel', (jobId) => call('kaynak.excelDogrula', { ...range, jobId }));
  return answer.status === 'ok' ? { comparison: answer.comparison.summary } : {};
}

export async function syncSource(work: SourceWork): Promise<FirstReading> {
  const { periodId } = await rangeOf(work);
  const { trialBalanceId, warnings } = await work.run('kurulum-senkron', (jobId) =>
    call('kaynak.senkron', { sourceId: work.source.id, periodId, ...RULES, force: true, jobId }),
  );
  return trialBalanceId
    ? { trialBalanceId, warnings, analysis: null }
    : { error: 'Kaynakta bu dönemin fişi yok; mizan alınmadı.' };
}

export async function analyseSource({ run }: SourceWork, trialBalanceId: string): Promise<FirstReading> {
  await run('kurulum-analiz', (jobId) =>
    call('analiz.baslat', { trialBalanceId, jobId, acceptWarnings: false }),
  );
  return { analysis: 'ok' };
}
