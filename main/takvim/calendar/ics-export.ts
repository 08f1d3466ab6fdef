/*
 * Writes the chosen deadlines to an .ics file at a place the user picks. The event list is built
 * twice from the same choice: once before the save dialog, for the suggested file name, and again
 * once a path is there, so the file shows the data as it stands at writing. Either time an empty
 * list throws, which means that no dialog opens when there is nothing to export. The audit entry
 * comes after the write and therefore exists only for files that were written.
 */
import { createHash } from 'node:crypto';
import { basename } from 'node:path';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { uyumIcsAktar } from '#shared/contracts/takvim/vergi-takvimi.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { buildIcs } from '#shared/takvim/vergi/ics.ts';
import { formatInteger } from '#shared/text/display.ts';
import { replaceFile } from '../../files/replace-file.ts';
import { askSavePath } from '../../files/save-path.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { type EventList, hazirlaDonemIsleri, hazirlaTakvim } from './ics-lists.ts';

type Choice = InputOf<typeof uyumIcsAktar>;

/**
 * Limits only the listed reasons; with 35 skipped records the answer lists 20, while atlananSayisi
 * and the message still say 35.
 */
const ATLANAN_LISTE_SINIRI = 20;

export function registerIcsHandlers(router: Router, deps: ServiceDeps): void {
  router.handle(uyumIcsAktar, writeCalendar, {
    prepare: async (choice, ctx) =>
      askSavePath(deps, 'ics', {
        title: 'Takvim dosyasını kaydet',
        defaultFileName: eventsOf(choice, ctx).dosyaAdi,
        filters: [{ name: 'Takvim dosyası (.ics)', extensions: ['ics'] }],
      }),
  });
}

/**
 * Never returns an empty list. The error names the first skipped record's reason as an example, so
 * the user can see why nothing was left.
 */
function eventsOf(choice: Choice, ctx: HandlerContext): EventList {
  const list = (choice.kaynak === 'vergi-takvimi' ? hazirlaTakvim : hazirlaDonemIsleri)(ctx, choice);
  if (list.etkinlikler.length) return list;
  const [first] = list.atlananlar;
  const skipped = first ? ` ${formatInteger(list.atlananlar.length)} kayıt atlandı (ör. ${first.neden})` : '';
  throw new ZvError(
    'DOGRULAMA',
    `Dışa aktarılacak son gün yok. Süzgeci değiştirip yeniden deneyin.${skipped}`,
  );
}

/**
 * A count of 0 is falsy and drops its sentence: with 12 written, 0 skipped and 3 past, the message
 * has three sentences instead of four.
 */
const ozetMesaj = (written: number, skipped: number, past: number, fileName: string) =>
  [
    `${written} son gün ${fileName} dosyasına yazıldı.`,
    skipped && `${skipped} kayıt dosyaya yazılamadı; nedenleri aşağıda.`,
    past &&
      `Son günü geçmiş ${formatInteger(past)} satır, “Geçmiş son günleri de göster” kapalı olduğu için dışarıda bırakıldı.`,
    'Takvim uygulamasına aktarılan etkinlikler programdaki sonraki değişikliklerle güncellenmez; değişirse yeniden dışa aktarın.',
  ]
    .filter(Boolean)
    .join(' ');

function writeCalendar(
  choice: Choice,
  ctx: HandlerContext,
  path: string | null,
): ResultOf<typeof uyumIcsAktar> {
  // A closed dialog is a normal outcome, answered before any list is built or audit entry made.
  if (!path)
    return {
      status: 'iptal',
      fileName: null,
      yazilan: 0,
      atlananSayisi: 0,
      atlananlar: [],
      mesaj: 'Kaydetme penceresi kapatıldı; dosya yazılmadı.',
    };
  const { kaynak, hatirlatmaGun, companyId = null } = choice;
  const { etkinlikler, atlananlar, gizlenenGecmis, takvimAdi, hatirlatmaMetni } = eventsOf(choice, ctx);
  // Built once and used for both the file and the hash, so the audited sha256 matches the bytes
  // handed over for writing.
  const bytes = Buffer.from(
    buildIcs(etkinlikler, { takvimAdi, hatirlatmaMetni, hatirlatmaGun, damga: ctx.now }),
  );
  try {
    replaceFile(path, bytes);
  } catch (error) {
    // The cause goes to the log only; the user gets a general message about the folder.
    ctx.logger.error('Takvim dosyası yazılamadı.', error);
    throw new ZvError(
      'DOGRULAMA',
      'Takvim dosyası seçilen konuma yazılamadı. Konuma yazma izniniz olduğundan emin olun ya da başka bir klasör seçin.',
    );
  }
  const [fileName, yazilan, atlanan] = [basename(path), etkinlikler.length, atlananlar.length];
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  ctx.audit({
    entityTable: 'tax_calendar',
    companyId,
    after: { kaynak, fileName, yazilan, atlanan, hatirlatmaGun, sha256 },
  });
  return {
    status: 'ok',
    fileName,
    yazilan,
    atlananSayisi: atlanan,
    atlananlar: atlananlar.slice(0, ATLANAN_LISTE_SINIRI),
    mesaj: ozetMesaj(yazilan, atlanan, gizlenenGecmis, fileName),
  };
}
