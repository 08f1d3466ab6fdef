import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { turetmeKuyruguOf } from '#main/calistirma/derivation/queue/queue.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { Scene } from '../scene/scene.ts';
import { setNextPickedFile } from '../walk/stage.ts';

interface Place {
  companyId: string;
  periodId: string;
}

/** Saves a file beside those that the program writes, and picks it in the next file dialog. */
export function pickFixture({ stage }: Scene, fileName: string, content: string | Uint8Array): void {
  const folder = join(stage.dataDir, 'smoke-cikti');
  mkdirSync(folder, { recursive: true });
  const path = join(folder, fileName);
  writeFileSync(path, content);
  setNextPickedFile(stage.core, path);
}

/** … a text as programs for Turkish users save it, with a byte order mark. */
export const pickText = (scene: Scene, fileName: string, text: string): void =>
  pickFixture(scene, fileName, `\ufeff${text}`);

/** Loads a trial balance, or another document with its figures, from a file as far as the draft. */
export async function mizanYukle(
  scene: Scene,
  { companyId, periodId }: Place,
  fileName: string,
  content: string | Uint8Array,
): Promise<OperationOutput<'analizYukleme.taslakOlustur'>> {
  if (typeof content === 'string') pickText(scene, fileName, content);
  else pickFixture(scene, fileName, content);
  const jobId = scene.jobId('yukleme');
  const opened = await scene.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId });
  if (opened.status !== 'ok') throw new Error('Mizan açılamadı.');
  const { token } = opened.session;
  return scene.call('analizYukleme.taslakOlustur', { token, companyId, periodId, scale: '1' });
}

/** Waits until nothing is derived any more from what was changed. */
export const turetmeBekle = async ({ stage }: Scene): Promise<void> =>
  turetmeKuyruguOf(stage.core.database.db)?.bosta();

/** Checks and analyses a draft, unless the program has already done so by itself; warnings are accepted, errors are not. */
export async function analyze(
  scene: Scene,
  trialBalanceId: string,
  warningReason = 'Smoke testi: bağlam',
): Promise<OperationOutput<'analiz.baslat'>> {
  await turetmeBekle(scene);
  const check = await scene.call('analizYukleme.kontrol', {
    trialBalanceId,
    jobId: scene.jobId('kontrol'),
  });
  if (check.blocking) throw new Error('Mizan kalite kontrolünde bloke oldu.');
  const { trialBalance } = await scene.call('analizYukleme.taslak', { trialBalanceId });
  const runs = await scene.call('analiz.calistirmalar', { companyId: trialBalance.companyId });
  const derived = runs.find((run) => run.trialBalanceId === trialBalanceId);
  if (derived) return derived;
  return scene.call('analiz.baslat', {
    trialBalanceId,
    jobId: scene.jobId('analiz'),
    acceptWarnings: check.requiresAcceptance,
    ...(check.requiresAcceptance && { warningReason }),
  });
}

/** Takes a trial balance from its file to its analysis. */
export async function analyzeMizanFile(
  scene: Scene,
  place: Place,
  fileName: string,
  content: string | Uint8Array,
  warningReason: string,
) {
  const draft = await mizanYukle(scene, place, fileName, content);
  return { draft, run: await analyze(scene, draft.id, warningReason) };
}
