// A company's marks are one setting; each mark has a version of its own.
import { z } from 'zod';
import { storedMarkSchema } from '#shared/contracts/uyum/related-parties.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { partnerYearTrace } from '../../db/stores/vergi/year-ledger.ts';
import type { HandlerContext } from '../../router/context.ts';

export type Mark = z.output<typeof storedMarkSchema>;

export const RELATED_PARTIES_KEY = (companyId: string): string => `uyum.iliskiliTaraflar.${companyId}`;

const listSchema = z.object({ items: z.array(storedMarkSchema) });

export function readList(
  db: Db,
  companyId: string,
  logger?: HandlerContext['logger'],
): { items: Mark[]; version?: number } {
  const key = RELATED_PARTIES_KEY(companyId);
  const row = getSettingRow(db, key);
  if (!row) return { items: [] };
  const { version } = row;
  try {
    return { ...listSchema.parse(JSON.parse(row.valueJson)), version };
  } catch (error) {
    const warning =
      error instanceof SyntaxError
        ? 'İlişkili taraf listesi okunamadı (bozuk JSON).'
        : 'İlişkili taraf listesinin biçimi beklenen gibi değil.';
    logger?.warn(warning, { key, version, error });
    throw new ZvError(
      'DOGRULAMA',
      'Şirketin ilişkili taraf listesi okunamadı. Sağlam bir yedekten geri yükleyin.',
      { key },
    );
  }
}

/** A run keeps what it found with the marks of its time. */
const newerMarksNote = (db: Db, { companyId, startedAt }: AnalysisRunRow): string | null =>
  readList(db, companyId).items.some(({ updatedAt }) => updatedAt > startedAt)
    ? 'İlişkili taraf işaretleri bu analizden sonra değişti; bu sonuç onları içermez. Güncel sonuç için analizi yeniden çalıştırın.'
    : null;

const NEWER_LEDGER =
  'Ortak ve ilişkili kişi hesaplarının muavini bu analizden sonra yüklendi veya değişti; bu sonuç onu içermez. Güncel sonuç için analizi yeniden çalıştırın.';

/** Why a run's results no longer fit what partners and marked persons owed and lent, each by the indicator's code. */
export function newerPartnerNotes(
  db: Db,
  run: AnalysisRunRow,
): Partial<Record<'ORTULU_SERMAYE' | 'ORTAKLARDAN_ALACAKLAR', string>> {
  const newerMarks = newerMarksNote(db, run);
  const trace = partnerYearTrace(db, periodOfStoredRun(db, run), activeMarks(db, run.companyId));
  const newerLedger =
    !newerMarks && trace !== (resultOf(run).partnerYearTrace ?? '') ? NEWER_LEDGER : undefined;
  return {
    ...((newerMarks ?? newerLedger) && { ORTULU_SERMAYE: newerMarks ?? newerLedger }),
    ...(newerLedger && { ORTAKLARDAN_ALACAKLAR: newerLedger }),
  };
}

export const activeMarks = (db: Db, companyId: string): Mark[] =>
  readList(db, companyId).items.filter(({ status }) => status === 'aktif');
