/*
 * Sends one deletion order per previewed company, strictly in turn, and gathers what was done.
 * Each answer may carry new counts for the companies still waiting, and these flow into the
 * fingerprints of the later orders. A failure ends the loop and is returned as text next to the
 * companies already finished, so the caller gets both from one result.
 */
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
  // Holds the fingerprint to send for each company. It starts with the previewed ones and is moved
  // on as earlier deletions report recounts.
  const fingerprints = new Map(previews.map(({ id, fingerprint }) => [id, fingerprint]));
  for (const [index, { id, version, fingerprint, code, name }] of previews.entries()) {
    onStart(code);
    try {
      // A single company is confirmed with the name as typed, several with the name from their
      // preview, as the form then asks for their number. `next` names those still to come: for the
      // first of three, the other two.
      const purged = await purge({
        id,
        version,
        fingerprint: fingerprints.get(id) ?? fingerprint,
        confirmName: previews.length > 1 ? name : typedName,
        reason: reason.trim(),
        confirm: COMPANY_DELETE_CONFIRM_TEXT,
        acknowledged: true,
        next: previews.slice(index + 1).map((next) => next.id),
      });
      // What went with this company is no change to the next ones; a count that was another before is.
      for (const { id: nextId, before, after } of purged.recounted ?? [])
        if (fingerprints.get(nextId) === before) fingerprints.set(nextId, after);
      finished.push({ ...purged, label: companyLabel(purged) });
    } catch (error) {
      // Companies are added to `finished` only after their order was answered, so its length tells
      // whether anything is gone already.
      const others = finished.length
        ? 'Önceki şirketler silindi; kalanlara dokunulmadı.'
        : 'Hiçbir şirket silinmedi.';
      return { finished, failure: `${code} silinemedi: ${errorMessage(error)} ${others}` };
    }
  }
  return { finished, failure: null };
}
