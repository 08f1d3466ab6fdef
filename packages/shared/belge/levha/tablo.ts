/*
 * Makes a table row of each plate and a summary of all the rows. A row is matched by tax number,
 * first among the companies and then among the firms of a scanned folder; only a matched company
 * gets a suggestion for its card. The summary counts the results and compares the numbers on the
 * rows with those of the expected owners to list who still lacks a plate. Both steps bring the
 * numbers to bare digits with the same function, so spacing on a card doesn't matter.
 */
import { inUseFirst } from '../../sirket/companies/company-types.ts';
import type { NaceSuggestion } from '../../sirket/companies/nace-suggestion.ts';
import { vergiKimlikSaglamasiGecerli } from '../../sirket/companies/tax-number.ts';
import { parseFaaliyetBelgesi } from '../vergi/oku.ts';
import { evaluateLevha, type LevhaSirketi, type OkunanLevha } from './sirket-onerisi.ts';

/** The digits of a tax or identity number; none for a text of another length. */
export function vknBicimiOf(text: string | null): { deger: string; tur: 'VKN' | 'TCKN' } | null {
  // "123 456 7890" becomes "1234567890" and counts as a VKN; nine digits give null.
  const deger = (text ?? '').replace(/\D/g, '');
  // Programs want a number of every firm: "1111111111" stands for one that isn't known.
  if (/^(\d)\1+$/.test(deger) && !vergiKimlikSaglamasiGecerli(deger)) return null;
  if (deger.length === 10) return { deger, tur: 'VKN' };
  return deger.length === 11 ? { deger, tur: 'TCKN' } : null;
}

export const LEVHA_SONUCLARI = ['eslesti', 'eslesmedi', 'okunamadi'] as const;

export interface LevhaEslesmesi {
  sonuc: (typeof LEVHA_SONUCLARI)[number];
  /** The `anahtar` of the target. */
  hedef: string | null;
  /**
   * Set when there is no match, whereas uyari is set only when there is one.
   */
  neden: string | null;
  uyari: string | null;
}

/** Finds whose plate it is by either of its numbers. */
export function levhaEsle(
  {
    vkn,
    digerNo,
    okunamamaNedeni,
  }: { vkn: string | null; digerNo?: string | undefined; okunamamaNedeni: string | null },
  targets: readonly { anahtar: string; vkn: string | null }[],
): LevhaEslesmesi {
  const none = { hedef: null, uyari: null };
  if (okunamamaNedeni) return { ...none, sonuc: 'okunamadi', neden: okunamamaNedeni };
  // The first number has to be usable: digerNo widens the search below but can't start one by
  // itself.
  const number = vknBicimiOf(vkn)?.deger;
  if (!number)
    return {
      ...none,
      sonuc: 'okunamadi',
      neden:
        'Levhadan 10 haneli vergi kimlik numarası (ya da 11 haneli TCKN) okunamadı; eşleştirme yapılamadı.',
    };
  // The first target wins, so the caller decides by its sorting who gets a plate when several
  // share the number. The others only cause the warning.
  const [first, ...others] = targets.filter((target) => {
    const onCard = vknBicimiOf(target.vkn)?.deger;
    return onCard && (onCard === number || onCard === digerNo);
  });
  if (!first)
    return {
      ...none,
      sonuc: 'eslesmedi',
      neden: 'Bu vergi kimlik numarasıyla kayıtlı şirket ya da Zirve firması bulunamadı.',
    };
  const uyari = others.length
    ? 'Aynı vergi kimlik numarası birden çok kayıtta var; ilk kayıtla eşleştirildi, kontrol edin.'
    : null;
  return { sonuc: 'eslesti', hedef: first.anahtar, neden: null, uyari };
}

export interface LevhaSatiri extends Omit<LevhaEslesmesi, 'hedef'> {
  key: string;
  dosyaAdi: string;
  vkn: string | null;
  digerNo?: string | undefined;
  unvan: string | null;
  hedef: { tur: 'sirket' | 'zirve'; ad: string; companyId: string | null } | null;
  oneri: NaceSuggestion | null;
  onaylanabilir: boolean;
  onayEngeli: string | null;
  oncelikCelismesi: string | null;
}

/** A firm of a scanned program folder. */
interface LevhaFirmasi {
  key: string;
  ad: string | null;
  vkn: string | null;
}

const isClosed = ({ status }: LevhaSirketi) => status === 'kapali';
/**
 * The prefixes c: and z: keep a company and a firm with the same id apart, since the match returns
 * nothing but this key.
 */
const companyKey = ({ id }: LevhaSirketi) => `c:${id}`;
const companyTarget = (company: LevhaSirketi) => ({
  anahtar: companyKey(company),
  ad: company.name,
  vkn: company.taxNo,
});
const firmTarget = ({ key, ad, vkn }: LevhaFirmasi) => ({
  anahtar: `z:${key}`,
  ad: ad ?? 'Adı okunamayan Zirve firması',
  vkn,
});

/** A plate as the table shows it: matched to a company, with the activity code that it proposes. */
export function levhaSatiri(
  key: string,
  plate: OkunanLevha,
  companies: readonly LevhaSirketi[],
  time: Date,
  firms: readonly LevhaFirmasi[] = [],
): LevhaSatiri {
  const reading = plate.failure === null ? parseFaaliyetBelgesi(plate.text) : null;
  const nothingRead =
    reading?.vkn || reading?.activity
      ? null
      : 'Dosya bir vergi levhası gibi görünmüyor; vergi kimlik numarası ve faaliyet kodu okunamadı.';
  const numbers = { vkn: reading?.vkn ?? null, digerNo: reading?.digerNo };
  // The failure of the file comes first. nothingRead is also set when nothing was parsed, but must
  // not hide the real cause.
  const facts = { ...numbers, okunamamaNedeni: plate.failure ?? nothingRead };
  // Sorted so that a company in use is met before a closed one with the same number; toSorted
  // leaves the caller's list as it was.
  const amongCompanies = levhaEsle(facts, companies.toSorted(inUseFirst).map(companyTarget));
  // Firms are tried only after a readable number found no company. A plate that couldn't be read
  // would fail there for the same reason.
  const { hedef, ...match } =
    amongCompanies.sonuc === 'eslesmedi' ? levhaEsle(facts, firms.map(firmTarget)) : amongCompanies;
  // Looks the key up again, because the match doesn't carry the record. At most one of firm and
  // company is found.
  const firm = firms.map(firmTarget).find(({ anahtar }) => anahtar === hedef);
  const company = companies.find((candidate) => companyKey(candidate) === hedef);
  const found = company && evaluateLevha(company, plate, null, time);
  const oneri = found?.suggestion ?? null;
  const kapali =
    company && isClosed(company)
      ? `${company.name} kapalı olduğu için kartı değiştirilemez; önce şirketi yeniden etkinleştirin.`
      : null;
  // Approval needs a suggestion and an open company. If a matched plate has no code, its reason is
  // shown even when the company is closed as well.
  const row: LevhaSatiri = {
    key,
    dosyaAdi: plate.fileName,
    ...match,
    ...numbers,
    unvan: reading?.title ?? null,
    hedef: company ? { tur: 'sirket', ad: company.name, companyId: company.id } : null,
    oneri,
    onaylanabilir: oneri !== null && !kapali,
    onayEngeli: found && !oneri ? (found.reason ?? 'Levhadan faaliyet kodu okunamadı.') : kapali,
    oncelikCelismesi: oneri?.priorityConflict ?? null,
  };
  if (!firm) return row;
  // A firm has no card here, so its row has no suggestion and can't be approved; this text says
  // why.
  const onayEngeli = 'Firma Zevra’da kayıtlı bir şirket değil; NACE yazmak için önce şirket kartını açın.';
  return { ...row, hedef: { tur: 'zirve', ad: firm.ad, companyId: null }, onayEngeli };
}

export interface LevhaTablosu {
  kalemler: LevhaSatiri[];
  sayilar: { toplam: number; eslesti: number; eslesmedi: number; okunamadi: number };
  eksikLevhali: { key: string; ad: string; vkn: string }[];
  vknYokFirmaSayisi: number;
}

/** Counts the rows and tells which firms, or else which companies, have no plate among them. */
export function levhaTablosu(
  kalemler: LevhaSatiri[],
  companies: readonly LevhaSirketi[],
  firms: readonly LevhaFirmasi[] = [],
): LevhaTablosu {
  const count = (sonuc: LevhaSatiri['sonuc']) => kalemler.filter((row) => row.sonuc === sonuc).length;
  // Both numbers of each row count, whatever its result, so a sole trader known by the identity
  // number isn't listed as missing. Rows without a number add undefined, which equals no number
  // looked up below.
  const read = new Set(kalemler.flatMap(({ vkn, digerNo }) => [vknBicimiOf(vkn)?.deger, digerNo]));
  // Of a closed company no new plate is expected.
  const open = companies.filter((company) => !isClosed(company));
  // With a scanned folder its firms are the ones expected; the companies are then left out of the
  // missing list altogether.
  const expected = firms.length ? firms.map(firmTarget) : open.map(companyTarget);
  // Owners without a usable number can't be checked against the plates, so they are counted apart.
  // Of 10 expected with 8 usable numbers, vknYokFirmaSayisi is 2 and eksikLevhali can hold at most
  // 8.
  const numbered = expected.flatMap((target) => {
    const vkn = vknBicimiOf(target.vkn)?.deger;
    return vkn ? [{ key: target.anahtar, ad: target.ad, vkn }] : [];
  });
  return {
    kalemler,
    sayilar: {
      toplam: kalemler.length,
      eslesti: count('eslesti'),
      eslesmedi: count('eslesmedi'),
      okunamadi: count('okunamadi'),
    },
    eksikLevhali: numbered.filter(({ vkn }) => !read.has(vkn)),
    vknYokFirmaSayisi: expected.length - numbered.length,
  };
}
