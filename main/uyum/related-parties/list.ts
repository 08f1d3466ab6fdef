// A company's marks are one setting; each mark has a version of its own.
import { z } from 'zod';
import { storedMarkSchema } from '#shared/contracts/uyum/related-parties.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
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
export const newerMarksNote = (db: Db, { companyId, startedAt }: AnalysisRunRow): string | null =>
  readList(db, companyId).items.some(({ updatedAt }) => updatedAt > startedAt)
    ? 'İlişkili taraf işaretleri bu analizden sonra değişti; bu sonuç onları içermez. Güncel sonuç için analizi yeniden çalıştırın.'
    : null;

export const activeMarks = (db: Db, companyId: string): Mark[] =>
  readList(db, companyId).items.filter(({ status }) => status === 'aktif');
