import type { SessionUser } from '../../access/session-user.ts';

/** What the user must type, exactly, before a factory reset. */
export const FABRIKA_SIFIRLA_ONAY_METNI = 'SIFIRLA';

export const BULUT_ONAY_ENGELI =
  'Klasörlerden biri buluta eşitleniyor; devam etmek için bulut uyarısını okuyup onaylayın.';

export const KULLANILAMIYOR = 'Bu kurulumda fabrika sıfırlaması kullanılamıyor.';

interface BackupChoice {
  yedekAl: boolean;
  yedekKlasoru: string | null;
  yedekKlasoruBulutta: boolean;
}

/** Whether the user must accept that the unencrypted backup goes to a cloud, or that the deletion does. */
export const bulutOnayiGerekli = (
  { yedekAl, yedekKlasoru, yedekKlasoruBulutta }: BackupChoice,
  {
    varsayilanYedekBulutta,
    veriKlasoruBulutta,
  }: { varsayilanYedekBulutta: boolean; veriKlasoruBulutta: boolean },
): boolean =>
  veriKlasoruBulutta || (yedekAl && (yedekKlasoru ? yedekKlasoruBulutta : varsayilanYedekBulutta));

/** Why the user may not reset the program, beyond the permission; null when he may. */
export function sifirlamaYetkiEngeli({ role, allCompanies }: SessionUser): string | null {
  if (role === 'sahip') return null;
  if (role !== 'yonetici')
    return 'Fabrika ayarlarına sıfırlama yalnız sahip ve yönetici rolündeki kullanıcılar içindir.';
  return allCompanies
    ? null
    : 'Fabrika ayarlarına sıfırlama tüm şirketlerin verisini sildiği için yalnız tüm şirketlere erişimi olan kullanıcılar yapabilir.';
}
