// The keys of a firm's information file that are read, and those that never are.
import { foldChars } from '../../text/folding.ts';

/** The keys under which a field may stand; they differ between the program's versions. */
const FIELD_KEYS = {
  unvanBirinci: ['edit2', 'unvan', 'unvan1', 'firmaunvani'],
  unvanIkinci: ['unvan2'],
  soyadi: ['soyadi', 'soyad'],
  adi: ['adi'],
  kimlikNo: ['vergino', 'verginumarasi'],
  tcknAlternatif: ['tckimlikno', 'tckimlik', 'tckn', 'tcno'],
  vknAlternatif: ['vergikimlikno', 'vkn'],
  vergiDairesi: ['vergidairesi', 'vergid', 'vd'],
  vergiDairesiKodu: ['vergidairesikodu', 'vdkodu'],
  adres1: ['adres', 'adres1'],
  adres2: ['adres2'],
  semt: ['semt', 'mahalle'],
  ilce: ['ilce', 'ilc'],
  il: ['il', 'ili'],
  sehir: ['sehir'],
  postaKodu: ['postakodu', 'pk'],
  alanKodu: ['alankodu', 'telalan'],
  telefon: ['telefon', 'tel', 'telefon1'],
  eposta: ['eposta', 'email', 'mail'],
  web: ['web', 'website', 'webadresi'],
  defterKodu: ['gmorid'],
  defterIkinciKod: ['ra3'],
  basitUsul: ['basitusul', 'basit'],
  aktif: ['aktif'],
  faaliyetKodu: ['faaliyetkodu', 'nacekodu', 'nace'],
  mersisNo: ['mersisno', 'mersis'],
  firmaKodu: ['firmakodu', 'firmano'],
  subeAdi: ['subeadi', 'sube'],
  sgkIsyeriKodu: ['isyerikodu', 'sgkisyerikodu'],
  sgkKanunNo: ['kanunno', 'sgkkanunno'],
  sgkIsyeriTuru: ['isyerituru', 'sgkisyerituru'],
  sgkMulkiyetDurumu: ['mulkiyetdurumu', 'mulkiyet'],
  sgkDosyaAcilis: ['dosyaacilis', 'dosyaacilistarihi'],
  sgkDosyaKapanis: ['dosyakapanis', 'dosyakapanistarihi'],
  iskurIsyeriNo: ['iskurisyerino', 'iskurno'],
  sgkSicilSssk: ['sssk'],
  sgkSicilSssn: ['sssn'],
  sgkSicilIl: ['ssilck'],
  sgkSicilSskok: ['sskok'],
  sgkSicilSube: ['sube2'],
  beyanKdv: ['kdvdonemi', 'kdvdonem', 'kdv1donemi'],
  beyanMuhtasar: ['muhtasardonemi', 'muhtasardonem', 'muhdonem'],
  beyanDamga: ['damgadonemi', 'damgadonem'],
};
export type KunyeAlani = keyof typeof FIELD_KEYS;

/**
 * The label shown to the user for each kind of return, with the field that holds its period.
 */
export const BEYAN_ETIKETLERI: readonly [string, KunyeAlani][] = [
  ['KDV', 'beyanKdv'],
  ['Muhtasar', 'beyanMuhtasar'],
  ['Damga vergisi', 'beyanDamga'],
];

/**
 * Case, accents, spaces and punctuation don't count, so TcKimlikNo is found as "tckimlikno". The
 * underscore stays because one of the forbidden prefixes below ends in it.
 */
export const foldKey = (key: string): string => foldChars(key).replace(/[^a-z0-9_]/g, '');

/**
 * The table turned round, from key to field. The keys above must be written as foldKey leaves
 * them, or they are never found, and each may stand under one field only: a repeated key would
 * silently go to the later field.
 */
const FIELD_OF_KEY = new Map(
  Object.entries(FIELD_KEYS).flatMap(([field, keys]) => keys.map((key) => [key, field] as const)),
);

/**
 * Undefined means that the key belongs to no field listed above. This lookup doesn't check for
 * forbidden keys; that is a separate question, put to yasakAnahtarMi.
 */
export const fieldOfKey = (key: string): string | undefined => FIELD_OF_KEY.get(foldKey(key));

/**
 * Tested against the folded key. Long words may stand anywhere, so SistemSifresi is caught by
 * "sifre". The short "kad" and "kad2" must be the whole key, and "sif" its end, since they could
 * easily occur inside harmless names.
 */
const FORBIDDEN =
  /^(sissif|issif|muhsgk2_)|sif$|^kad2?$|sifre|parola|passw|pwd|kullanici|username|login|token|secret/;

/** Passwords and user codes: their values are neither kept nor logged. */
export const yasakAnahtarMi = (key: string): boolean => FORBIDDEN.test(foldKey(key));
