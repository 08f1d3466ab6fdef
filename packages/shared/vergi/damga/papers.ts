/** `nispi` is taxed by a share of its amount, `maktu` by a fixed one. */
const kagit = <Kod extends string>(kod: Kod, tur: 'nispi' | 'maktu', satir: string, ad: string) => ({
  kod,
  ad,
  tur,
  satir,
});

/** The papers of the stamp duty law's table (1), each with its line there. The ledger holds their rates and amounts. */
export const DAMGA_KAGITLARI = [
  kagit('MUKAVELE', 'nispi', 'I/A-1', 'Mukavelename, taahhütname ve temlikname'),
  kagit('KIRA', 'nispi', 'I/A-2', 'Kira mukavelenamesi (sözleşme süresine göre kira bedeli üzerinden)'),
  kagit('KEFALET', 'nispi', 'I/A-3', 'Kefalet, teminat ve rehin senedi'),
  kagit('IKINCI_EL_ARAC', 'nispi', 'I/A', 'Tescilli ikinci el araç satış ve devir sözleşmesi'),
  kagit(
    'IHALE_SOZLESME',
    'nispi',
    'I/A',
    'Resmî dairelerin mal ve hizmet alım ihalelerinde düzenlenen sözleşme',
  ),
  kagit(
    'GAYRIMENKUL_SATIS_VAADI',
    'nispi',
    'I/A',
    'Resmî şekilde düzenlenen gayrimenkul satış vaadi sözleşmesi',
  ),
  kagit('KAT_KARSILIGI', 'nispi', 'I/A', 'Kat karşılığı veya hasılat paylaşımı inşaat sözleşmesi'),
  kagit('YAPI_DENETIM_SOZLESME', 'nispi', 'I/A', 'Yapı denetimi hizmet sözleşmesi'),
  kagit('IHALE_KARARI', 'nispi', 'II-2', 'İhale kararı'),
  kagit('BILANCO', 'maktu', 'III', 'Bilanço'),
  kagit('GELIR_TABLOSU', 'maktu', 'III', 'Gelir tablosu'),
  kagit('ISLETME_HESABI', 'maktu', 'III', 'İşletme hesabı özeti'),
  kagit('UCRET', 'nispi', 'IV/1-b', 'Ücret ödemeleri (maaş, ikramiye, huzur hakkı, harcırah vb.)'),
  kagit(
    'RESMI_DAIRE_MAKBUZ',
    'nispi',
    'IV/1-a',
    'Resmî dairelerin mal ve hizmet alımı ödemelerine ilişkin makbuz',
  ),
  kagit('ODUNC_MAKBUZ', 'nispi', 'IV/1-c', 'Ödünç alınan paralar için verilen makbuz'),
  kagit('GV_BEYANNAME', 'maktu', 'IV/2-a', 'Yıllık gelir vergisi beyannamesi'),
  kagit('KV_BEYANNAME', 'maktu', 'IV/2-b', 'Kurumlar vergisi beyannamesi'),
  kagit('KDV_BEYANNAME', 'maktu', 'IV/2-c', 'Katma değer vergisi beyannamesi'),
  kagit('MUHTASAR', 'maktu', 'IV/2-c', 'Muhtasar beyanname'),
  kagit('DIGER_BEYANNAME', 'maktu', 'IV/2-c', 'Diğer vergi beyannameleri (damga vergisi hariç)'),
  kagit('GUMRUK_BEYANNAME', 'maktu', 'IV/2-d', 'Gümrük idarelerine verilen beyanname'),
  kagit('BELEDIYE_BEYANNAME', 'maktu', 'IV/2-e', 'Belediye ve il özel idarelerine verilen beyanname'),
  kagit('SGK_BILDIRGE', 'maktu', 'IV/2-f', 'Sosyal güvenlik kurumlarına verilen sigorta prim bildirgesi'),
  kagit('MUHSGK', 'maktu', 'IV/2-g', 'Muhtasar ve prim hizmet beyannamesi (MUHSGK)'),
] as const;
/**
 * The union of all papers in the list. Each code keeps its literal type through the generic
 * parameter of the helper, so a new entry widens this type by itself. The kind stays the plain
 * pair of both words on each paper, so comparing it doesn't narrow down the code.
 */
export type DamgaKagidi = (typeof DAMGA_KAGITLARI)[number];

/**
 * Takes any value, as strict comparison needs no check of its type first. "KIRA" gives the lease
 * with its line I/A-2, while "kira", null or an unlisted code gives undefined, which the duty
 * calculation turns into a RangeError. The first match wins, so a code may stand in the list only
 * once. The line can't serve as a key in its place: several papers share "I/A", and others share
 * "III".
 */
export const damgaKagidiOf = (kod: unknown): DamgaKagidi | undefined =>
  DAMGA_KAGITLARI.find((known) => known.kod === kod);
