/*
 * Runs the whole reset as the user sees it: it checks the roots, takes hold of the data folder,
 * asks in a window, backs up, leaves a record for the next start and restarts. No step here
 * deletes data; that waits for a start that presents the token. The page can't call the program,
 * so its decision is polled, and a closed window counts as a refusal both before and during the
 * backup. Exit code 1 means refused roots or a failed backup; cancelling and restarting both give
 * 0.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Shell, ShellPage } from '#shell/types.ts';
import type { Logger } from '../../../runtime/log/logger.ts';
import { bulutKlasoruMu } from '../cloud-folder.ts';
import { silinecekMaddeleri } from '../deletion-list.ts';
import { SifirlamaYedegiHatasi, tamYedekAl, yedekHedefiBelirle } from '../full-backup.ts';
import { taninmayanOgeleriBul } from '../own-items.ts';
import { belirtecUret, belirtecYaz } from '../record.ts';
import {
  type SifirlamaOrtami,
  SifirlamaYoluHatasi,
  silinecekKokleriDogrula,
  taninanVeriKlasoruMu,
} from '../roots.ts';
import { onaySayfasiHtml } from './confirmation-page.ts';

const TITLE = 'Fabrika ayarlarına sıfırla';
const POLL_MS = 200;
/**
 * Must match the `tur` that the page sets for its cancel button; a closed page is reported with
 * the same word.
 */
const VAZGEC = 'vazgec';

export interface KomutSatiriSifirlamasi {
  shell: Pick<Shell, 'documentsDir' | 'dialogs' | 'openIsolatedPage' | 'holdFolder'>;
  logger: Logger;
  ortam: SifirlamaOrtami;
  surum: string;
  /**
   * Gets the raw token, of which the record on disk holds just the digest.
   */
  yenidenBaslat(token: string): void;
}

/** Resets the program for a user who can't sign in. Gives the exit code. */
export async function komutSatiriSifirlamaAkisi(parts: KomutSatiriSifirlamasi): Promise<number> {
  const { shell, logger, ortam } = parts;
  const { paths } = ortam;
  try {
    silinecekKokleriDogrula(paths, ortam);
  } catch (error) {
    // The log would lie in there, and make the next try take a stranger's folder for the program's own.
    if (taninanVeriKlasoruMu(paths.dataDir)) logger.error('Komut satırı sıfırlaması reddedildi.', error);
    const message = error instanceof SifirlamaYoluHatasi ? error.message : 'Veri klasörü doğrulanamadı.';
    await showFailure(shell, 'Fabrika ayarlarına sıfırlanamıyor', message);
    return 1;
  }
  // Neither copied nor deleted under another user's running program.
  shell.holdFolder();
  const simdi = new Date();
  const hedef = yedekHedefiBelirle(shell.documentsDir, simdi);
  const page = await shell.openIsolatedPage({
    title: TITLE,
    size: { width: 680, height: 820 },
    html: onaySayfasiHtml({
      veriKlasoru: paths.dataDir,
      pencereKlasoru: paths.windowDir,
      varsayilanYedek: hedef,
      taninmayanOgeler: taninmayanOgeleriBul(paths.dataDir),
      yedekBulutta: bulutKlasoruMu(hedef),
      veriBulutta: bulutKlasoruMu(paths.dataDir),
      ...silinecekMaddeleri(paths),
    }),
  });
  try {
    // Any other string goes on to the backup, so a new kind of decision in the page needs its own
    // branch here.
    if ((await kararBekle(page)) === VAZGEC) {
      logger.info(
        'Komut satırı fabrika sıfırlaması kullanıcı tarafından iptal edildi; hiçbir şey silinmedi.',
      );
      return 0;
    }
    // Without `await` the `finally` would close the page while the backup still runs, and that
    // would then be taken for the user's refusal.
    return await backUpAndRestart(page, hedef, simdi, parts);
  } finally {
    await page.close();
  }
}

async function backUpAndRestart(
  page: ShellPage,
  hedef: string,
  simdi: Date,
  { shell, logger, ortam: { paths }, surum, yenidenBaslat }: KomutSatiriSifirlamasi,
): Promise<number> {
  await writeStatus(page, 'Tam yedek alınıyor; veri büyükse birkaç dakika sürebilir. Lütfen bekleyin…');
  try {
    // No `veritabaniAnlik` is passed, so the database is copied as a file along with its journals.
    await tamYedekAl({ paths, hedef, simdi, surum });
  } catch (error) {
    logger.error('Sıfırlama öncesi yedek alınamadı; sıfırlama yapılmadı.', error);
    // The `finally` of the caller would come only after the message box is answered, leaving the
    // "please wait" page open behind it.
    await page.close();
    const message = error instanceof SifirlamaYedegiHatasi ? error.message : 'Yedek alınamadı.';
    await showFailure(shell, 'Yedek alınamadı; hiçbir şey silinmedi', message);
    return 1;
  }
  // Closing it is a no, now as before.
  if (page.closed) {
    logger.info('Onay penceresi yedek alınırken kapatıldı; hiçbir şey silinmedi.', hedef);
    const message = `Pencereyi kapattığınız için hiçbir şey silinmedi. Alınan yedek şifresizdir; gerekmiyorsa silin: ${hedef}`;
    await showFailure(shell, 'Sıfırlama iptal edildi', message);
    return 0;
  }
  const token = belirtecUret();
  // Takes a fresh time, as the token's ten minutes count from here: after a backup of twelve
  // minutes, `simdi` would make a record that has already expired.
  belirtecYaz(paths, { token, yedekYolu: hedef, kullanici: null, simdi: new Date() });
  logger.warn(
    'Komut satırından fabrika ayarlarına sıfırlama onaylandı; program yeniden başlatılıyor.',
    hedef,
  );
  await writeStatus(page, 'Sıfırlanıyor; program kapanıp yeniden açılacak…');
  yenidenBaslat(token);
  return 0;
}

const showFailure = (shell: Pick<Shell, 'dialogs'>, title: string, message: string) =>
  shell.dialogs.messageBox({ kind: 'error', title, message, buttons: ['Kapat'] });

/** Gives what the user decided in the page; closing it is a no. */
export async function kararBekle(page: ShellPage): Promise<string> {
  while (!page.closed) {
    // Undefined until a button is pressed; a failed call becomes null, so the loop looks again and
    // ends by itself once the page is closed.
    const decision = await page.run<unknown>('globalThis.__karar?.tur').catch(() => null);
    if (typeof decision === 'string') return decision;
    await wait(POLL_MS);
  }
  return VAZGEC;
}

/** Nobody reads it in a page that was closed meanwhile. */
async function writeStatus(page: ShellPage, text: string): Promise<void> {
  await page.run(`__durumYaz(${JSON.stringify(text)})`).catch(() => {});
}
