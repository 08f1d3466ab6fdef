/*
 * Decides for one company which duties apply and how far the program's records cover them.
 * profilDegeriCoz settles a profile question, uygunlukOf uses such values to judge whether a duty
 * applies, and durumDegerlendir takes that verdict to describe the records. dikkatGerekir joins
 * verdict and state into a flag, on which the summary and the views then rest. The functions keep
 * no state and fetch nothing: records, answers and module access are handed in.
 */
import { MODULE_IDS, type ModuleId } from '../../access/modules.ts';
import { isTaxedAbroad, type Seat } from '../../sirket/companies/abroad.ts';
import type { CompanyType } from '../../sirket/companies/company-types.ts';
import { formatInteger } from '../../text/display.ts';
import { taxedAs } from '../calendar-filter.ts';
import {
  MERKEZ_KAYITTAN_TURETME,
  type MerkezKayitAnahtari,
  type MerkezKosulu,
  type ProfilAnahtari,
  type Yukumluluk,
} from './catalogue.ts';
import {
  MERKEZ_DURUMLAR,
  MERKEZ_UYGUNLUKLAR,
  type MerkezDurumu,
  type MerkezGorunumu,
  type MerkezSorumlusu,
  type MerkezUygunlugu,
  type ProfilCevabi,
} from './vocabulary.ts';

export interface KayitOzeti {
  /**
   * Zero is treated like a missing summary.
   */
  adet: number;
  sonTarih: string | null;
  /** Of a return that is due each time: the one that was due last and isn't recorded. */
  eksikBeyan?: string | null;
}
/**
 * A source without an entry counts as having no records.
 */
export type KayitOzetleri = ReadonlyMap<MerkezKayitAnahtari, KayitOzeti>;

/**
 * A yes is taken as it is, but a no must agree with the records. With two records in
 * 'ihrac_hizmet' and one in 'ihrac_destek' the count is 3: "hayir" to 'ihracat' then becomes
 * 'belirsiz', while "bilmiyorum" or no answer becomes 'evet' on the strength of the records.
 */
export function profilDegeriCoz(
  key: ProfilAnahtari,
  answer: ProfilCevabi | undefined,
  records: KayitOzetleri,
) {
  const count = (MERKEZ_KAYITTAN_TURETME[key] ?? []).reduce(
    (sum, source) => sum + (records.get(source)?.adet ?? 0),
    0,
  );
  const undecided = (aciklama: string) => ({ deger: 'belirsiz', kaynak: 'yok', aciklama }) as const;
  if (answer === 'evet') return { deger: 'evet', kaynak: 'cevap', aciklama: 'Profil cevabı: Evet.' } as const;
  if (answer === 'hayir')
    return count
      ? undecided(
          `Profilde Hayır denmiş ama ilgili modülde ${formatInteger(count)} kayıt var; cevabı düzeltin.`,
        )
      : ({ deger: 'hayir', kaynak: 'cevap', aciklama: 'Profil cevabı: Hayır.' } as const);
  if (count)
    return {
      deger: 'evet',
      kaynak: 'kayit',
      aciklama: `İlgili modülde ${formatInteger(count)} kayıt bulundu.`,
    } as const;
  return undecided(answer ? 'Profil cevabı: Bilmiyorum.' : 'Profil sorusu henüz cevaplanmadı.');
}

/**
 * Seat, type and books are checked before the profile, so a duty they rule out never depends on an
 * answer.
 */
export function uygunlukOf(
  { turler, belirsizTurler, defterler, profil, herUlkede }: MerkezKosulu,
  { companyType, bookType, ...seat }: Seat & { companyType: CompanyType; bookType: string },
  profileValue: (key: ProfilAnahtari) => 'evet' | 'hayir' | 'belirsiz' | undefined,
): MerkezUygunlugu {
  if (!herUlkede && isTaxedAbroad(seat)) return 'uygulanmaz';
  // Only a duty that names unclear types asks taxedAs, which is given the books and the name too;
  // otherwise the company's type counts as entered.
  const type = belirsizTurler ? taxedAs(companyType, bookType, seat.name) : companyType;
  const otherType = turler && !turler.includes(type);
  if ((otherType && !belirsizTurler?.includes(type)) || (defterler && !defterler.includes(bookType)))
    return 'uygulanmaz';
  const value = profil ? profileValue(profil) : 'evet';
  if (value === 'hayir') return 'profil_uygulanmaz';
  // An unclear type is never certain, even after a yes.
  return value === 'evet' && !otherType ? 'uygulanir' : 'bilgi_eksik';
}

/**
 * The order of the checks decides which reason is given: a duty that doesn't apply comes first,
 * then one without a screen.
 */
export function durumDegerlendir(
  { ekran, kayit }: Yukumluluk,
  uygunluk: MerkezUygunlugu,
  records: KayitOzetleri,
  moduleOpen: boolean,
) {
  const uncounted = (durum: MerkezDurumu, aciklama: string) => ({ durum, aciklama, adet: 0, sonTarih: null });
  if (uygunluk === 'uygulanmaz' || uygunluk === 'profil_uygulanmaz')
    return uncounted('gerekmiyor', 'Bu iş şirket profilinize göre gerekmediği için kayıt aranmadı.');
  if (!ekran)
    return uncounted(
      'ekran_yok',
      'Programda bu iş için ekran ya da kayıt yoktur; işi program dışında izlemeniz gerekir.',
    );
  // Must come before the records are read, or the text would tell their number to someone for whom
  // the module is closed.
  if (!moduleOpen)
    return uncounted('modul_kapali', 'İlgili modül sizin için kapalı olduğundan kayıt durumu gösterilmiyor.');
  if (!kayit)
    return uncounted(
      'kayit_tutulmaz',
      'Bu iş ekranda anlık okunur ya da hesaplanır; programda “yapıldı” kaydı tutulmaz.',
    );
  const found = records.get(kayit);
  if (!found?.adet) return uncounted('kayit_yok', 'İlgili modülde henüz kayıt yok.');
  // Earlier records don't make up for the latest return: eleven recorded ones with the last
  // missing still give 'kayit_yok', though count and date are kept.
  if (found.eksikBeyan)
    return {
      adet: found.adet,
      sonTarih: found.sonTarih,
      durum: 'kayit_yok',
      aciklama: `Son günü en son geçen beyanname kayıtlı değil: ${found.eksikBeyan}.`,
    } as const;
  const last = found.sonTarih ? `; en son ${found.sonTarih}` : '';
  return {
    adet: found.adet,
    sonTarih: found.sonTarih,
    durum: 'kayit_var',
    aciklama: `${formatInteger(found.adet)} kayıt var${last}. Kaydın var olması işin doğru ya da eksiksiz yapıldığı anlamına gelmez.`,
  } as const;
}

/** A regular duty of which it isn't known whether it applies, or that applies and has left no record. */
export const dikkatGerekir = (uygunluk: MerkezUygunlugu, durum: MerkezDurumu, kosullu: boolean): boolean =>
  !kosullu && durum !== 'kayit_var' && (uygunluk === 'bilgi_eksik' || durum === 'kayit_yok');

/** Work that applies and lacks its record. Of the rest that needs attention an open question decides first. */
export const eksikIs = (row: { uygunluk: MerkezUygunlugu; dikkat: boolean }): boolean =>
  row.dikkat && row.uygunluk === 'uygulanir';

/**
 * A value that doesn't occur gets 0, and one that isn't listed is left out.
 */
export const countsOf = (values: readonly string[], found: readonly string[]): Record<string, number> =>
  Object.fromEntries(values.map((value) => [value, found.filter((one) => one === value).length]));

/**
 * Counts missing work only, so the number can be lower than that of the rows flagged with dikkat.
 */
export const merkezOzetle = (
  rows: readonly { uygunluk: MerkezUygunlugu; durum: MerkezDurumu; dikkat: boolean }[],
) => ({
  toplam: rows.length,
  uygunluk: countsOf(
    MERKEZ_UYGUNLUKLAR,
    rows.map((row) => row.uygunluk),
  ),
  durum: countsOf(
    MERKEZ_DURUMLAR,
    rows.map((row) => row.durum),
  ),
  dikkatGerektiren: rows.filter(eksikIs).length,
});

/**
 * A route starts with a slash, so the first part of the split is empty and the second names the
 * module: '/uyum/mutabakat' gives 'uyum'. 'veri' and 'mevzuat' are no modules here and are mapped
 * by hand.
 */
export function ekranModulu(route: string | null): ModuleId | null {
  const [, segment] = route?.split('/') ?? [];
  if (segment === 'veri') return route === '/veri/sirketler' ? null : 'analiz';
  if (segment === 'mevzuat') return 'uyum';
  return (
    MODULE_IDS.find(
      (id) =>
        id === segment && ['uyum', 'tesvik', 'analiz', 'nakit', 'banka', 'musteri', 'karar'].includes(id),
    ) ?? null
  );
}

/**
 * A manager also sees other roles' rows that need attention.
 */
export const gorunumSatirlari = <Row extends { sorumlu: MerkezSorumlusu; dikkat: boolean }>(
  view: MerkezGorunumu,
  rows: readonly Row[],
): Row[] =>
  rows.filter(
    ({ sorumlu, dikkat }) => view === 'salt' || sorumlu === view || (view === 'yonetici' && dikkat),
  );
