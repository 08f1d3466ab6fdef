/*
 * Builds the summary of the archive screen from the listed records and the user's rights. An empty
 * archive gets its own text and returns early. Otherwise the records are counted first, and the
 * counts then decide which notes and next steps appear.
 */
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatInteger } from '#shared/text/display.ts';

/**
 * Quoted in the advice below, so it has to read as the button does, or users would look for one
 * that isn't there.
 */
export const RESTORE_ACTION = 'Seçilileri geri al';
/**
 * Shared by the table's button and the sentence that names it.
 */
export const DELETE_ACTION = 'Boş olanları kalıcı sil';
/** Stands where the history doesn't tell when a record was archived. */
export const NO_INFORMATION = 'Bilgi yok';

interface Rights {
  canRestore: boolean;
  canDelete: boolean;
}

/** What lies in the archive, what to know about it and what may be done with it. */
export function arsivOzeti(
  { companies, periods }: OperationOutput<'arsiv.liste'>,
  { canRestore, canDelete }: Rights,
): OzetGirdisi {
  // Stands before the rights are looked at, so a user without rights also learns that the archive
  // is empty and not that something is forbidden.
  if (!companies.length && !periods.length)
    return {
      neOluyor: ['Arşivde şirket ya da dönem yok.'],
      bekliyor: [
        'Yapacağınız bir iş yok. Şirketleri ve dönemleri Şirketler ekranından arşive alabilirsiniz; arşive alınanlar burada görünür.',
      ],
    };

  const emptyCompanies = companies.filter(({ deletable }) => deletable).length;
  const emptyPeriods = periods.filter(({ deletable }) => deletable).length;
  // Full ones are what the empty ones leave: 5 companies with 2 empty give 3.
  const [fullCompanies, fullPeriods] = [companies.length - emptyCompanies, periods.length - emptyPeriods];
  const withoutCompany = periods.filter(({ companyArchived }) => companyArchived).length;
  const withoutEvent = [...companies, ...periods].filter(({ archivedAt }) => !archivedAt).length;
  // Each text is paired with the count that decides whether it is shown; zeros are filtered out at
  // the end. The first count adds both kinds, so 0 companies and 2 periods give 2, and the
  // sentence names both numbers.
  const dikkat: readonly (readonly [count: number, text: string])[] = [
    [
      fullCompanies + fullPeriods,
      `${formatInteger(fullCompanies)} şirket ve ${formatInteger(fullPeriods)} dönemde bağlı veri (mizan, belge, kaynak vb.) var; bunlar buradan silinmez. Deneme şirketini Şirketler ve dönemler ekranındaki “Verileriyle birlikte kalıcı sil…” siler.`,
    ],
    [
      withoutCompany,
      `${formatInteger(withoutCompany)} arşivdeki dönemin şirketi de arşivde; dönemi kullanmak için önce şirketi, sonra dönemi geri alın.`,
    ],
    [
      withoutEvent,
      `${formatInteger(withoutEvent)} kaydın arşive alınma bilgisi bulunamadı (eski kayıt olabilir); satırda "${NO_INFORMATION}" yazar.`,
    ],
  ];
  const empty = `${formatInteger(emptyCompanies)} boş şirket ve ${formatInteger(emptyPeriods)} boş dönem kalıcı silinebilir;`;
  // The right changes only the ending. The whole sentence is dropped below when no record is
  // empty, whatever the right.
  const deletion = canDelete
    ? `${empty} gerekiyorsa seçip "${DELETE_ACTION}" deyin (geri alınamaz).`
    : `${empty} silme yetkiniz olmadığı için yalnız görüntüleyebilirsiniz.`;
  const restoring = canRestore
    ? `Yanlışlıkla arşive alınanları seçip "${RESTORE_ACTION}" ile yeniden kullanıma açabilirsiniz.`
    : 'Geri alma yetkiniz olmadığı için bu ekran salt okunurdur; geri alma ve silme için yöneticinize başvurun.';
  // The advice on restoring is present in either wording and comes last, so `bekliyor` has at
  // least one entry.
  return {
    neOluyor: [
      `Arşivde ${formatInteger(companies.length)} şirket ve ${formatInteger(periods.length)} dönem duruyor; bunlar seçicilerde ve analizlerde görünmez, kayıtları korunur.`,
    ],
    dikkat: dikkat.filter(([count]) => count).map(([, metin]) => ({ metin, onem: 'orta' })),
    bekliyor: [...(emptyCompanies + emptyPeriods ? [deletion] : []), restoring],
  };
}
