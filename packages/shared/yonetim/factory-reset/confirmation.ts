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

interface CloudFolders {
  varsayilanYedekBulutta: boolean;
  veriKlasoruBulutta: boolean;
}

/** What the user must accept first: that the deletion reaches a cloud, and that the unencrypted backup does. */
export const bulutUyarilari = (
  { yedekAl, yedekKlasoru, yedekKlasoruBulutta }: BackupChoice,
  { varsayilanYedekBulutta, veriKlasoruBulutta }: CloudFolders,
): string[] => [
  ...(veriKlasoruBulutta
    ? ['Veri klasörü bir bulut eşitleme klasöründe; silinen dosyalar buluttan da silinir.']
    : []),
  ...(yedekAl && (yedekKlasoru ? yedekKlasoruBulutta : varsayilanYedekBulutta)
    ? ['Yedek bir bulut eşitleme klasörüne yazılacak; şifresiz verileriniz buluta gidebilir.']
    : []),
];

export const bulutOnayiGerekli = (choice: BackupChoice, folders: CloudFolders): boolean =>
  bulutUyarilari(choice, folders).length > 0;

/** Why the user may not reset the program, beyond the permission; null when he may. */
export function sifirlamaYetkiEngeli({ role, allCompanies }: SessionUser): string | null {
  if (role === 'sahip') return null;
  if (role !== 'yonetici')
    return 'Fabrika ayarlarına sıfırlama yalnız sahip ve yönetici rolündeki kullanıcılar içindir.';
  return allCompanies
    ? null
    : 'Fabrika ayarlarına sıfırlama tüm şirketlerin verisini sildiği için yalnız tüm şirketlere erişimi olan kullanıcılar yapabilir.';
}
