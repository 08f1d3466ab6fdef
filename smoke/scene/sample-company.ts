/*
 * Builds a company ready for use in three steps, each needing ids from those before: the company,
 * its 2025 period, then the analysis of a trial balance made from the sample lines and handed over
 * as CSV text.
 */
import { atlasMizanLines } from '#main/calistirma/samples/atlas-lines.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { analyzeMizanFile } from '../actions/uploads.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { newPeriod, ownCompany } from './company.ts';
import type { Scene } from './scene.ts';

/** A company of the scenario's own with the sample company's analysed 2025. */
export async function sampleCompany(
  scene: Scene,
  fields: Partial<OperationInput<'companies.create'>> & { name: string },
  warningReason = 'Smoke testi: örnek mizan',
): Promise<{ companyId: string; periodId: string; runId: string }> {
  // No leftovers are named, so the undo registered here archives the company alone.
  const companyId = await ownCompany(scene, fields);
  const periodId = await newPeriod(scene, companyId, 2025);
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId },
    `${scene.shortName}-mizan-2025.csv`,
    mizanCsv(atlasMizanLines()),
    warningReason,
  );
  return { companyId, periodId, runId: run.id };
}
