/**
 * Lists the kinds of data an audit scenario can need and tells the user, for each, what it is
 * called and on which screen it is supplied. The list of kinds comes first, the type is derived
 * from it, and the table of labels is keyed by that type, so the three can't drift apart. The
 * paths are display text and not routes.
 */
const UPLOAD = 'Veri > Belge yükle';
/**
 * Shared by the entries supplied on the same screen, so a renamed menu is changed once. The entry
 * of 'gelir_tablosu' spells out its upload path by itself and must be changed by hand.
 */
const VDK_ENTRY = 'Denetim riski > VDK > Veri girişi';
const GIB_ENTRY = 'Denetim riski > GİB > Veri girişi';

/**
 * These codes also make up the enum in result.ts that checks findings and readiness rows, so
 * renaming or removing one makes results saved with the old code fail the schema.
 */
export const AUDIT_INPUT_KINDS = [
  'mizan',
  'onceki_mizan',
  'gelir_tablosu',
  'hareket_toplamlari',
  'kv_beyanname',
  'gecmis_yillar',
  'sektor',
  'banka_bakiye',
  'kdv_beyan',
  'beyan_uyum',
  'banka_pos',
  'sgk',
  'profil',
  'tedarikci',
  'iliskili',
  'kurgan_anket',
  'uyum_sartlari',
  'yazi',
] as const;
/**
 * A code added to the list widens this union, and AUDIT_INPUT_META then fails to compile until it
 * has a label and a place for it.
 */
export type AuditInputKind = (typeof AUDIT_INPUT_KINDS)[number];

/** What a scenario may need, and where the user supplies it. */
export const AUDIT_INPUT_META: Readonly<Record<AuditInputKind, { label: string; where: string }>> = {
  mizan: { label: 'Cari dönem mizanı', where: UPLOAD },
  onceki_mizan: { label: 'Önceki dönem mizanı', where: UPLOAD },
  gelir_tablosu: {
    label: 'Gelir tablosu (açık 6 sınıfı hesaplar)',
    where: 'Veri > Belge yükle (6 sınıfı hesapları açık mizan veya beyanname gelir tablosu)',
  },
  hareket_toplamlari: {
    label: 'Mizan borç ve alacak hareket toplamları',
    where: 'Veri > Kaynaklar veya hareket toplamlı Excel mizanı',
  },
  kv_beyanname: {
    label: 'Kurumlar vergisi beyannamesi eki',
    where: 'Veri > Belgeler > Belge yükle (beyanname PDF) ve Risk ve Uyum > Beyanname Analizi',
  },
  gecmis_yillar: {
    label: 'Geçmiş yılların analiz çalıştırmaları',
    where: 'Veri > Çalıştırmalar (yıllık dönemler)',
  },
  sektor: {
    label: 'Sektör ortalamaları (kaynak atıflı)',
    where: 'Analiz > Oranlar > Oranlar ve Yorumlar (sektör karşılaştırması)',
  },
  banka_bakiye: { label: 'Banka bakiyeleri', where: 'Nakit ve ödemeler > Bakiye ve Bloke' },
  kdv_beyan: { label: 'Aylık KDV beyanname özetleri', where: GIB_ENTRY },
  beyan_uyum: {
    label: 'Geçici vergi, e-Belge, düzeltme beyanları ve Ba-Bs (Eylül 2024 öncesi)',
    where: VDK_ENTRY,
  },
  banka_pos: { label: 'POS, nakit satış, banka tahsilatı ve çekler', where: VDK_ENTRY },
  sgk: { label: 'SGK primi, çalışan sayısı ve hizmet alımları', where: GIB_ENTRY },
  profil: { label: 'Şirket profili (kuruluş tarihi, ortak şirketleri, önceki izah)', where: GIB_ENTRY },
  tedarikci: { label: 'Tedarikçi listesi', where: GIB_ENTRY },
  iliskili: { label: 'İlişkili kişi işlemleri', where: VDK_ENTRY },
  kurgan_anket: { label: 'KURGAN 13 soru öz değerlendirmesi', where: GIB_ENTRY },
  uyum_sartlari: { label: 'Uyumlu mükellef şartları', where: GIB_ENTRY },
  yazi: {
    label: 'Gelen yazılar (KURGAN bilgi isteme, izaha davet)',
    where: 'Denetim riski > Yazı geldi',
  },
};
