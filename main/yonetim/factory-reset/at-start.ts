/*
 * Runs the reset step of a start, before the data is opened, and talks to the user about it. A
 * first attempt without consent carries out a tokened reset at once or reports that an unfinished
 * one is waiting. In that case the user is asked and the program starts again; the start that
 * carries the continue option takes a new backup and only then applies the reset with consent.
 * Outcomes go to the log, and refusals and incomplete deletions also to a message box.
 */
import { formatDateTime } from '#shared/text/dates.ts';
import type { Shell } from '#shell/types.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import type { CommandLine } from '../../start/command-line.ts';
import { fabrikaSifirlamayiUygula, kalanOzeti, type SifirlamaSonucu } from './apply.ts';
import { durumSayfasiHtml } from './command-line/confirmation-page.ts';
import type { SifirlamaOrtami } from './roots.ts';

const TITLE = 'Fabrika ayarlarına sıfırlama';

export interface ResetAtStart {
  shell: Pick<Shell, 'documentsDir' | 'dialogs' | 'openIsolatedPage' | 'holdFolder'>;
  logger: Logger;
  options: Pick<CommandLine, 'fabrikaUygula' | 'fabrikaDevam'>;
  ortam: SifirlamaOrtami;
  surum: string;
  /** Starts the program again to finish what an earlier start left half done. */
  devamIcinYenidenBaslat(): void;
}

/** Carries out or offers to finish a reset before the data is opened; false when the program ends for it. */
export async function resetAtStart(parts: ResetAtStart): Promise<boolean> {
  const { shell, options, ortam } = parts;
  // Another user's program may work with the same data.
  shell.holdFolder();
  // The time is taken anew for each attempt, so the age of the continuation record is judged after
  // the second backup, not before it.
  const apply = (devamOnaylandi: boolean) =>
    fabrikaSifirlamayiUygula({
      paths: ortam.paths,
      belirtec: options.fabrikaUygula,
      simdi: new Date(),
      ortam,
      devamOnaylandi,
    });
  // Consent is false here even when the continue option is set, so an unfinished reset is only
  // detected and the backup can still come first.
  const result = apply(false);
  if (result.durum !== 'onay_bekliyor') await report(result, parts);
  else if (options.fabrikaDevam) {
    const backup = await backUpAgain(parts);
    // Without a backup nothing is deleted; the start goes on and the continuation record remains
    // for a later one.
    if (backup) await report(apply(true), parts, backup);
  } else if (await wantsToFinish(result, parts)) {
    parts.devamIcinYenidenBaslat();
    // The new start does the work, so the caller must not open the data in this one.
    return false;
  }
  return true;
}

async function wantsToFinish(
  { olusturma, yedekYolu }: Extract<SifirlamaSonucu, { durum: 'onay_bekliyor' }>,
  { shell }: ResetAtStart,
): Promise<boolean> {
  // The second button is both default and cancel, so dismissing the box leaves the data alone.
  const answer = await shell.dialogs.messageBox({
    kind: 'warning',
    title: 'Yarım kalan sıfırlama tamamlansın mı?',
    message: `${formatDateTime(olusturma)} tarihinde başlayan fabrika ayarlarına sıfırlama yarım kaldı. Tamamlarsanız o zamandan beri girdiğiniz veriler de silinir.`,
    detail: [
      'Silmeden önce şimdiki verinin yeni bir tam yedeği Belgeler klasörüne alınır.',
      ...(yedekYolu ? [`Sıfırlamadan önce alınan yedek: ${yedekYolu}`] : []),
    ].join('\n\n'),
    buttons: ['Yedekle ve tamamla', 'Şimdi değil'],
    defaultButton: 1,
    cancelButton: 1,
  });
  // Buttons are numbered from 0, so only the first one means consent.
  return answer === 0;
}

/** What was entered since the reset began is in no backup yet. Gives the folder, or null when there is none. */
async function backUpAgain({ shell, logger, ortam, surum }: ResetAtStart): Promise<string | null> {
  // Loaded on demand, so a start without an unfinished reset does not load the backup code here.
  const { tamYedekAl, yedekHedefiBelirle } = await import('./full-backup.ts');
  // One moment serves both the choice of the target folder and the backup itself.
  const simdi = new Date();
  const hedef = yedekHedefiBelirle(shell.documentsDir, simdi);
  const status = await shell.openIsolatedPage({
    title: TITLE,
    size: { width: 520, height: 140 },
    html: durumSayfasiHtml('Tam yedek alınıyor; veri büyükse birkaç dakika sürebilir. Lütfen bekleyin…'),
  });
  try {
    await tamYedekAl({ paths: ortam.paths, hedef, simdi, surum });
    return hedef;
  } catch (error) {
    logger.error('Sıfırlama öncesi yedek alınamadı; sıfırlama tamamlanmadı.', error);
    const reason = error instanceof Error ? error.message : String(error);
    // Waits until the user has closed the message; the status page is closed after that, in the
    // finally block.
    await tell(shell, 'Yedek alınamadı; sıfırlama tamamlanmadı', reason);
    return null;
  } finally {
    await status.close();
  }
}

async function report(
  result: SifirlamaSonucu,
  { shell, logger, ortam }: ResetAtStart,
  secondBackup?: string,
): Promise<void> {
  switch (result.durum) {
    // Nothing happened, or the question has been put to the user elsewhere, so there is nothing to
    // tell.
    case 'yok':
    case 'onay_bekliyor':
      return;
    case 'reddedildi':
      logger.warn('Fabrika ayarlarına sıfırlama yapılmadı.', result.neden);
      return tell(shell, 'Fabrika ayarlarına sıfırlama yapılmadı', result.neden);
    case 'eksik':
      logger.error('Fabrika ayarlarına sıfırlama tamamlanamadı.', result.kalan);
      return tell(shell, 'Sıfırlama tamamlanamadı', kalanOzeti(result.kalan, ortam.paths.dataDir));
    case 'tamam': {
      // Finishing an earlier reset can leave two backups, the one from its record and the one just
      // taken. Missing ones are dropped, and with none left the log says alınmadı.
      const backups = [result.yedekYolu, secondBackup].filter(Boolean).join(', ');
      logger.info('Fabrika ayarlarına sıfırlandı.', `Yedek: ${backups || 'alınmadı'}`);
      return;
    }
  }
}

async function tell(shell: Pick<Shell, 'dialogs'>, title: string, message: string): Promise<void> {
  await shell.dialogs.messageBox({ kind: 'error', title, message, buttons: ['Tamam'] });
}
