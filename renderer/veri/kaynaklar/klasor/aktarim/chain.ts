// The road of one firm-year from its file to its analysis.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { zirveKlsHazirla } from '#shared/contracts/kaynak/klasor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call } from '../../../../app/api/call.ts';
import type { KaynakJob } from '../../use-kaynak-job.ts';

/** Filled as the chain goes on, so that a failure leaves what was reached. */
export interface Reached {
  prepared?: ResultOf<typeof zirveKlsHazirla>;
  mizanId?: string | null;
  /** The journal's outcome, then the warnings of the copy and of the sync. */
  notes?: string[];
  /** The verdict on a single-entry book, which has no trial balance. */
  gelirGider?: string;
  runNo?: number;
}

interface Chain {
  year: Omit<InputOf<typeof zirveKlsHazirla>, 'jobId'>;
  runJob: KaynakJob['run'];
  onStep(step: string): void;
  /** With a reason, the trial balance's warnings are accepted. */
  warningReason: string | null;
}

export const NO_VOUCHERS = 'Mizan üretilmedi (kaynakta fiş satırı bulunamadı).';

async function takeBooks({ year, runJob, onStep }: Chain, reached: Reached): Promise<void> {
  onStep('Kopya salt okunur hazırlanıyor');
  reached.prepared = await runJob('zk-hazirla', (jobId) => call('zirveKls.hazirla', { ...year, jobId }));
  const { sourceId, periodId, uyarilar } = reached.prepared;
  onStep('Veri kaynağı keşfediliyor');
  await runJob('zk-kesif', (jobId) => call('kaynak.kesif', { sourceId, jobId }));
  onStep('Mizan alınıyor');
  const { trialBalanceId, yevmiye, warnings } = await runJob('zk-senkron', (jobId) =>
    call('kaynak.senkron', {
      sourceId,
      periodId,
      openingRule: 'devir',
      closingRule: 'haric',
      force: true,
      jobId,
    }),
  );
  reached.mizanId = trialBalanceId;
  reached.notes = [...(yevmiye ? [yevmiye.mesaj] : []), ...uyarilar, ...warnings];
  if (trialBalanceId) return;
  onStep('Gelir–gider defteri okunuyor');
  const book = await runJob('zk-gg', (jobId) =>
    call('gelirGider.ozetle', { sourceId, periodId, jobId }),
  ).catch(() => null);
  if (!book || book.ozet.durum === 'eksik') throw new ZvError('DOGRULAMA', NO_VOUCHERS);
  reached.gelirGider = book.ozet.degerlendirme.yargi;
}

/** Begins at the analysis when a trial balance was reached before. Gives the sentence that tells the outcome. */
export async function runYearChain(chain: Chain, reached: Reached): Promise<string> {
  if (!reached.mizanId) await takeBooks(chain, reached);
  const { runJob, onStep, warningReason } = chain;
  const trialBalanceId = reached.mizanId;
  if (!trialBalanceId)
    return `Mizan yok (bu firma-yılda muhasebe fişi bulunmuyor); gelir–gider özeti var. ${reached.gelirGider} Analiz > Defter Özeti ekranında görünür.`;
  onStep('Analiz çalışıyor');
  const { runNo } = await runJob('zk-analiz', (jobId) =>
    call('analiz.baslat', { trialBalanceId, jobId, acceptWarnings: warningReason !== null, warningReason }),
  );
  reached.runNo = runNo;
  return [`Analiz kaydı oluşturuldu (çalıştırma ${runNo}).`, ...(reached.notes ?? [])].join(' ');
}
