// Picking and scanning a folder, and reading its files pass by pass.
import { basename, join } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import type { zirveKlsIcerikOku } from '#shared/contracts/kaynak/klasor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { ZIRVE_SINIRLAR } from '#shared/kaynak/klasor/limits.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { onbellekOku, onbellekYaz } from './cache.ts';
import { klasoruTara, yedekKlasorunuTara } from './find-files.ts';
import { YEDEK_KLASORU } from './folders.ts';
import { dosyaOku } from './read-file.ts';
import { cozKok } from './root.ts';
import { elapsedSince, type Tarama, type TaramaDeposu } from './scans.ts';

/**
 * Limits what is lost if the process dies during a pass: the summaries since the last save.
 */
const FILES_BETWEEN_SAVES = 5;

/**
 * Lets the user pick a folder, lists its files and backups, and stores the result as a new scan.
 * It gives null when nothing was picked. No database file is opened here; that is left to
 * readPass.
 */
export async function pickAndScan(
  runtime: KaynakRuntime,
  scans: TaramaDeposu,
  jobId: string,
  ctx: HandlerContext,
): Promise<Tarama | null> {
  const picked = await runtime.pickFolder('Zirve veri klasörünü seçin');
  if (!picked) return null;
  const { kok, secilen, programKoku, not: kokNotu } = await cozKok(picked);
  const userId = ctx.requireUser().id;
  const found = await runtime.jobs.run(jobId, userId, async (job) => {
    const walked = await klasoruTara(kok, job);
    job.progress('Yedek klasörü listeleniyor', 0.9);
    // Backups may lie beside the root or in the program folder above it. Without a program folder,
    // or when it is the root itself, both entries are the same path.
    const backupFolders = [kok, programKoku ?? kok].map((folder) => join(folder, YEDEK_KLASORU));
    const yedekDosyalari = await yedekKlasorunuTara(backupFolders, job.signal);
    job.progress('Önbellek denetleniyor', 0.95);
    // Files with a summary in the cache count as read at once; the others wait for a pass.
    return {
      ...walked,
      yedekDosyalari,
      ozetler: onbellekOku(runtime.deps.app.dataDir, kok, walked.dosyalar),
    };
  });
  // The base name of a drive's root is empty, so the full path stands in for it.
  const names = { klasorAdi: basename(kok) || kok, secilenKlasorAdi: basename(secilen) || secilen };
  // The number from the cache is taken now, because passes add to the same map later.
  return scans.ac({
    ...found,
    ...names,
    userId,
    kok,
    programKoku,
    kokNotu,
    onbellektenGelen: found.ozetler.size,
  });
}

/**
 * The details name the tool, a mark by which dosyaOku tells such an error from one that lies in
 * the file.
 */
export async function requireLocalDb(runtime: KaynakRuntime): Promise<void> {
  if (!(await runtime.tools().localDb()).installed)
    throw new ZvError(
      'DOGRULAMA',
      'SQL Server Express LocalDB bu bilgisayarda kurulu değil; dosya içeriği okunamaz. Veri > Kaynaklar ekranının Araçlar sekmesinden kurulum adımlarını izleyin.',
      { tool: 'localdb' },
    );
}

/** What was read before a cancellation or a failure stays in the scan and in the cache. */
export async function readPass(
  runtime: KaynakRuntime,
  scan: Tarama,
  order: InputOf<typeof zirveKlsIcerikOku>,
  ctx: HandlerContext,
) {
  await requireLocalDb(runtime);
  const { turBasinaDosya, turBasinaDosyaUst, maxTurSureMs } = ZIRVE_SINIRLAR.value;
  // Takes files without a summary, or any file when a new reading was ordered. The number asked
  // for, or the usual one, is cut to the upper limit of a pass.
  const queue = scan.dosyalar
    .filter(({ id }) => order.yenidenOku || !scan.ozetler.has(id))
    .slice(0, Math.min(order.dosyaSiniri ?? turBasinaDosya, turBasinaDosyaUst));
  // Four characters from the clock set this pass's copies apart from those of one started shortly
  // before; the index tells the copies within it apart.
  const mark = ctx.nowDate.getTime().toString(36).slice(-4);
  const save = () => onbellekYaz(runtime.deps.app.dataDir, scan.kok, scan.dosyalar, scan.ozetler);
  const started = performance.now();
  let butur = 0;
  // The save hangs on the job's finally, so it also runs when the job is cancelled or raises.
  await runtime.jobs
    .run(order.jobId, ctx.requireUser().id, async (job) => {
      for (const [index, file] of queue.entries()) {
        // Checked between files: one already begun is finished, so a pass can outlast its limit.
        // Returning ends the job normally, and the rest waits for the next pass.
        if (job.signal.aborted || elapsedSince(started) > maxTurSureMs) return;
        // A file's own fraction is scaled to its share of the pass: half-way through the third of
        // four files gives (2 + 0.5) / 4 = 0.625. An unknown fraction counts as 0.
        const progress = (step: string, fraction: number | null) =>
          job.progress(`${index + 1} / ${queue.length} · ${step}`, (index + (fraction ?? 0)) / queue.length);
        progress(file.yol, 0);
        // If dosyaOku raises, nothing is set: the file goes on waiting, or keeps its earlier
        // summary when it was being read again.
        scan.ozetler.set(
          file.id,
          await dosyaOku(
            { runtime, label: `zko${mark}_${index}`, now: ctx.now, signal: job.signal, progress },
            file,
          ),
        );
        // Counts files dealt with, including those whose summary says they couldn't be read.
        if (++butur % FILES_BETWEEN_SAVES === 0) save();
      }
    })
    .finally(save);
  return { butur, sureMs: elapsedSince(started) };
}
