/*
 * Turns data sources into the words that the list shows: their category, schedule, last transfer
 * and a summary of the whole list. One table of cards defines the categories, and both their type
 * and their names are derived from it. The functions only read the records they are given and hold
 * no state.
 */
import type { EskiOzet } from '#kit/ozet/eski-ozet.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { KAYNAK_SCHEDULE_LABELS, KAYNAK_SYNC_STATUS_LABELS } from '#shared/kaynak/programs.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';

/**
 * `as const` keeps `kod` and `pencere` as literals, from which KategoriKarti gets its exact
 * values. A new category starts here and needs a case in kaynakKategorisi to be counted.
 */
export const KATEGORI_KARTLARI = [
  {
    kod: 'program',
    ad: 'Program bağlantısı',
    aciklama:
      'Muhasebe programının (Zirve, GMS.NET ya da genel SQL Server) veri tabanına salt okunur bağlanır; mizan ve yevmiye canlı veriden alınır.',
    pencere: 'yeni',
    ekleEtiketi: 'Program bağlantısı ekle',
  },
  {
    kod: 'yedek',
    ad: 'Yedek dosyası',
    aciklama:
      'Programın aldığı yedek dosyasından (.bak) okur; programa bağlanmak gerekmez. SQL Server LocalDB gerekir.',
    pencere: 'yedek',
    ekleEtiketi: 'Yedek dosyası ekle',
  },
  {
    kod: 'klasor',
    ad: 'Program klasörü',
    aciklama:
      'Zirve program klasöründeki firma ve yılları içerikten bulur; seçtiğiniz firma-yıllar kaynak olarak eklenir.',
    pencere: 'klasor',
    ekleEtiketi: 'Program klasörü ekle',
  },
  {
    kod: 'gms',
    ad: 'GMS yedeği',
    aciklama: 'GMS.NET yedeğini (ZIP) okur; firma-yıllar kaynak olur, mizan ve yevmiye tek aktarımda gelir.',
    pencere: 'yedek',
    ekleEtiketi: 'GMS yedeği ekle',
  },
] as const;
export type KategoriKarti = (typeof KATEGORI_KARTLARI)[number];

export const KATEGORI_ADLARI = Object.fromEntries(KATEGORI_KARTLARI.map(({ kod, ad }) => [kod, ad]));

/**
 * Whatever is not 'canli' counts as a backup, so a further access mode would too.
 */
export const yedektenMi = ({ accessMode }: DataSource): boolean => accessMode !== 'canli';

/**
 * Live access decides before the program does: a live 'gms' source is 'program', and only one read
 * from a backup is 'gms'. 'klasor' is not among the results, as it is a way of adding sources.
 */
export function kaynakKategorisi(kaynak: DataSource): KategoriKarti['kod'] {
  if (!yedektenMi(kaynak)) return 'program';
  return kaynak.program === 'gms' ? 'gms' : 'yedek';
}

export const zamanlamaMetni = ({ schedule }: DataSource): string => KAYNAK_SCHEDULE_LABELS[schedule];

export function sonAktarimMetni({ lastSync }: DataSource): string {
  // Also guards the destructuring below, which would throw on a null lastSync.
  if (!lastSync) return 'Henüz aktarılmadı';
  const { at, status, rowsRead } = lastSync;
  // Of a run that found nothing new only the source's summary was read.
  const rows = status === 'basarili' && rowsRead ? ` · ${formatInteger(rowsRead)} satır` : '';
  // The row count appears only after a success with more than 0 rows; otherwise the text ends with
  // the status.
  return `${formatDateTime(at)} · ${KAYNAK_SYNC_STATUS_LABELS[status]}${rows}`;
}

export function kaynaklarOzeti(sirketAdi: string | undefined, kaynaklar: readonly DataSource[]): EskiOzet {
  // Comes first because without a company the sources can't be named as anyone's, whatever the
  // list holds.
  if (!sirketAdi)
    return {
      headline: 'Kaynakları görmek için bir şirket seçmelisiniz.',
      attention: [],
      next: [
        'Üst çubuktan şirketi seçin; şirketiniz yoksa Veri > Şirketler sayfasından ekleyin ya da aşağıdan bir kaynak ekleyin.',
      ],
    };
  if (!kaynaklar.length)
    return {
      headline: `${sirketAdi} için henüz kaynak yok.`,
      attention: [],
      next: [
        'Kaynak ekle: program bağlantısı, yedek dosyası, program klasörü ya da GMS yedeği seçin; ardından Şimdi aktar ile mizan ve yevmiye gelir.',
      ],
    };
  const count = (holds: (kaynak: DataSource) => boolean) => kaynaklar.filter(holds).length;
  const failed = count(({ lastSync }) => lastSync?.status === 'hata');
  // Separate from `failed`: a source without a last transfer has no status and is counted here
  // alone.
  const never = count(({ lastSync }) => !lastSync);
  const scheduled = count(({ schedule }) => schedule !== 'kapali');
  const refused = count(({ status }) => status === 'reddedildi');
  // A count of 0 makes `&&` yield the number 0, which the filter on strings removes. Of three
  // sources, one failed, one never read and none scheduled, all three steps remain, in this order.
  const next = [
    never && 'Aktarılmamış kaynakta Şimdi aktar düğmesine basın.',
    failed && 'Hatalı kaynağı açın, bağlantıyı sınayın ve yeniden aktarın.',
    !scheduled && 'Verinin kendiliğinden gelmesi için bir kaynakta Zamanlanmış aktarımı açın.',
  ].filter((step) => typeof step === 'string');
  // The fallback keeps `next` from being empty. It can appear beside a refused source, which adds
  // to `attention` but to no step.
  return {
    headline: `${sirketAdi} için ${kaynaklar.length} kaynak var; ${scheduled} tanesinde zamanlanmış aktarım açık.`,
    attention: [
      failed && `${failed} kaynağın son aktarımı hata verdi; kaynağı açıp iletiyi okuyun.`,
      refused && `${refused} kaynağın bağlantı testi reddedildi; bağlantıyı düzeltin.`,
      never && `${never} kaynaktan henüz aktarım yapılmadı.`,
    ].filter((item) => typeof item === 'string'),
    next: next.length ? next : ['Şu an bekleyen bir iş yok; zamanlanmış kaynaklar kendiliğinden aktarır.'],
  };
}
