import { errorMessage } from '#kit/messages/error-text.ts';
import type { OperationInput, OperationOutput } from '#shared/contracts/registry.ts';
import { COMPANY_DELETE_CONFIRM_TEXT } from '#shared/contracts/sirket/archiving.ts';
import type { PurgePreview } from '#shared/contracts/sirket/company-purge.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';

export interface FinishedPurge {
  id: string;
  label: string;
  deletedRecords: number;
  backup: { fileName: string; path: string };
  reportFiles: readonly string[];
}

interface Steps {
  purge(order: OperationInput<'companies.veriliSil'>): Promise<OperationOutput<'companies.veriliSil'>>;
  onStart(code: string): void;
}

/** Deletes the companies one after another, up to the first that can't be deleted. */
export async function runPurge(
  previews: readonly PurgePreview[],
  { typedName, reason }: { typedName: string; reason: string },
  { purge, onStart }: Steps,
): Promise<{ finished: FinishedPurge[]; failure: string | null }> {
  const finished: FinishedPurge[] = [];
  for (const { id, version, fingerprint, code, name } of previews) {
    onStart(code);
    try {
      const purged = await purge({
        id,
        version,
        fingerprint,
        confirmName: previews.length > 1 ? name : typedName,
        reason: reason.trim(),
        confirm: COMPANY_DELETE_CONFIRM_TEXT,
        acknowledged: true,
      });
      finished.push({ ...purged, label: companyLabel(purged) });
    } catch (error) {
      const others = finished.length
        ? 'Önceki şirketler silindi; kalanlara dokunulmadı.'
        : 'Hiçbir şirket silinmedi.';
      return { finished, failure: `${code} silinemedi: ${errorMessage(error)} ${others}` };
    }
  }
  return { finished, failure: null };
}
