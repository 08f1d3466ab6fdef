import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { turetmeKuyruguOf } from '#main/beyanname/derivation/queue/queue.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { Scene } from '../scene/scene.ts';
import { setNextPickedFile } from '../walk/stage.ts';

interface Place {
  companyId: string;
  periodId: string;
}

/** Saves the text as programs for Turkish users do, with a byte order mark, and picks it in the next file dialog. */
export function pickText({ stage }: Scene, fileName: string, text: string): void {
  const path = join(stage.dataDir, fileName);
  writeFileSync(path, `\ufeff${text}`);
  setNextPickedFile(stage.core, path);
}

/** Loads a trial balance from a file, as far as the draft. */
export async function mizanYukle(
  scene: Scene,
  { companyId, periodId }: Place,
  fileName: string,
  text: string,
): Promise<OperationOutput<'analizYukleme.taslakOlustur'>> {
  pickText(scene, fileName, text);
  const jobId = scene.jobId('yukleme');
  const opened = await scene.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId });
  if (opened.status !== 'ok') throw new Error('Mizan açılamadı.');
  const { token } = opened.session;
  return scene.call('analizYukleme.taslakOlustur', { token, companyId, periodId, scale: '1' });
}

/** Waits until nothing is derived any more from what was changed. */
export const turetmeBekle = async ({ stage }: Scene): Promise<void> =>
  turetmeKuyruguOf(stage.core.database.db)?.bosta();

/** Checks and analyses a draft; warnings are accepted, errors are not. */
export async function analyze(
  scene: Scene,
  trialBalanceId: string,
): Promise<OperationOutput<'analiz.baslat'>> {
  await turetmeBekle(scene);
  const check = await scene.call('analizYukleme.kontrol', {
    trialBalanceId,
    jobId: scene.jobId('kontrol'),
  });
  if (check.blocking) throw new Error('Mizan kalite kontrolünde bloke oldu.');
  return scene.call('analiz.baslat', {
    trialBalanceId,
    jobId: scene.jobId('analiz'),
    acceptWarnings: check.requiresAcceptance,
    ...(check.requiresAcceptance && { warningReason: 'Smoke testi: bağlam' }),
  });
}
