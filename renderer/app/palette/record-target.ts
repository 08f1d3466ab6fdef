/*
 * Translates a found record into the path and search parameters that lead to it. The kind alone
 * picks the screen, except for 'cek', where the direction decides too. Parameter names differ from
 * screen to screen, so each case must use the ones its own screen reads. Some kinds are found by
 * their reference, others by their id, and a few open their screen without any parameter.
 */
import type { RecordResult } from '#shared/contracts/ozet/genelbakis.ts';
import { MEVZUAT_ARASTIRMA_ROUTE, MEVZUAT_MADDE_ROUTE } from '#shared/mevzuat/yerler.ts';
import { DOVIZ_DONUSUM_ROUTE } from '#shared/tesvik/doviz/yerler.ts';
import { GIRIS_PATHS } from '#shared/tesvik/girisim/targets.ts';
import { GUMRUK_PATH } from '#shared/tesvik/istisna/catalogue.ts';
import { ARGE_STAFF_PATH } from '#shared/tesvik/personel/records.ts';
import { TEKNOKENT_PATHS } from '#shared/tesvik/teknokent/records.ts';
import { YMM_PATH } from '#shared/uyum/ymm/files.ts';
import type { SearchParams } from '../routes/definitions.ts';

/** The screen that shows a found record: its list, narrowed to it, or a customer's own file. */
export function recordTarget({ kind, id, companyId, reference, direction }: RecordResult): {
  path: string;
  search: SearchParams;
} {
  // Shared by the kinds whose list is narrowed by the reference text instead of the id.
  const search = { ara: reference };
  // There is no default on purpose of the return type: under strict checking, a new kind without a
  // case leaves a path with no return and doesn't compile.
  switch (kind) {
    case 'banka':
      return { path: '/banka/bankalar', search };
    case 'urun':
      return { path: '/banka/urun-riskleri', search };
    case 'cek': {
      // Only 'yazilan' leads to the first list; any other direction, or none, leads to
      // alinan-cekler.
      const path = direction === 'yazilan' ? '/nakit/yazilan-cekler' : '/nakit/alinan-cekler';
      return { path, search: { ...search, tum: true } };
    }
    case 'musteri':
      return { path: '/musteri/dosya', search: { id } };
    case 'teminat':
      return { path: '/banka/teminatlar', search };
    case 'surec':
      return { path: '/banka/surecler', search };
    case 'tesvik_belgesi':
      return { path: '/tesvik/belgeler', search: { belge: id } };
    case 'yatirim_degerlendirmesi':
      return { path: '/tesvik/yasam-dongusu', search: { sekme: 'degerlendirme', degerlendirme: id } };
    case 'arge_merkezi':
      // No parameter is passed, so the address is the same for every record of this kind;
      // 'teknokent' works likewise.
      return { path: '/tesvik/destek/arge-merkezi', search: {} };
    case 'destek_proje':
      return { path: '/tesvik/destek/projeler', search: { proje: id } };
    case 'arge_personeli':
      return { path: ARGE_STAFF_PATH, search: { sekme: 'personel', kisi: id } };
    case 'tubitak_dosyasi':
      // The company goes along with the id here, as it does for 'kosgeb_dosyasi' and, under
      // another name, for 'kurulus'.
      return { path: '/tesvik/destek/tubitak', search: { dosya: id, dosyaSirket: companyId } };
    case 'teknokent':
      return { path: TEKNOKENT_PATHS.projeler, search: {} };
    case 'girisim_finansman':
      return { path: GIRIS_PATHS.girisimler, search: { kayit: id } };
    case 'fikri_hak':
      return { path: GIRIS_PATHS.fikriHaklar, search: { kayit: id } };
    case 'ymm_dosyasi':
      return { path: YMM_PATH, search: { kayit: id } };
    case 'kosgeb_dosyasi':
      return { path: '/tesvik/destek/kosgeb', search: { dosya: id, dosyaSirket: companyId } };
    case 'kurulus':
      return { path: '/tesvik/kurulus', search: { surec: id, surecSirket: companyId } };
    case 'gumruk_dosya':
      return { path: GUMRUK_PATH, search: { dosya: id } };
    case 'doviz_dosya':
      return { path: DOVIZ_DONUSUM_ROUTE, search: { dosya: id } };
    case 'mevzuat_arastirmasi':
      return { path: MEVZUAT_ARASTIRMA_ROUTE, search: { arastirma: id } };
    case 'mevzuat_belgesi':
      return { path: MEVZUAT_MADDE_ROUTE, search: { belge: id } };
  }
}
