/*
 * Checks a sale against the dates and payees that the instruction sets. kosulDenetimi sorts what
 * it finds into violations, which break a condition, and warnings, which ask the user to look
 * again; it changes nothing and stops at nothing, so one sale can earn several of both. Dates are
 * compared as ISO text, which sorts like the calendar.
 */
import { daysBetween } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import { DD_DAYANAK_TARIHLERI, type DdIslemTuru } from '../../parametre/doviz/islem-turleri.ts';
import { formatDateTR } from '../../text/dates.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import { ayEkle } from './tarihler.ts';

const TALIMAT_TARIHI = '2026-10-26';
const FORM_GECERLILIK_AY = defined(
  3,
  'Ek-C pozisyon formu düzenlendiği günden başlayarak üç ay geçerlidir.',
  TALIMAT_TARIHI,
);
const SATIS_SURESI_GUN = defined(
  180,
  'Talimat md. 5/9: döviz, dayanak tarihinden başlayarak 180 gün içinde satılır.',
  TALIMAT_TARIHI,
);

/** "Ada A.Ş." and "ADA AŞ" are one. */
const adAnahtari = (ad: string | null | undefined) => normalizeForSearch(ad).replace(/[^\p{L}\p{N}]/gu, '');

/** Both are named and differ. */
export function lehtarAyri(anapara: string | null | undefined, destek: string | null | undefined): boolean {
  // A name that is missing or has no letter or digit gives an empty key, and an empty key never
  // counts as different.
  const [a, b] = [adAnahtari(anapara), adAnahtari(destek)];
  return Boolean(a && b && a !== b);
}

interface KosulGirdisi {
  tur: DdIslemTuru;
  islemTarihi: string;
  formTarihi: string | null;
  dayanakTarihi: string | null;
  anaparaLehtari: string | null;
  destekLehtari: string | null;
}

/** The instruction's conditions that the sale breaks, and what else about it looks wrong. */
export function kosulDenetimi({ tur, islemTarihi, formTarihi, dayanakTarihi, ...lehtarlar }: KosulGirdisi) {
  const ihlaller: string[] = [];
  const uyarilar: string[] = [];
  const satis = formatDateTR(islemTarihi);

  // Falsy when there is no form date or ayEkle can't add to it, and then the age of the form is
  // not judged. The last day itself is allowed: a form of 10 August covers a sale on 10 November.
  const formSonu = formTarihi && ayEkle(formTarihi, FORM_GECERLILIK_AY.value);
  if (formTarihi && formSonu && islemTarihi > formSonu)
    ihlaller.push(
      `Ek-C formu (${formatDateTR(formTarihi)}) satış tarihinde (${satis}) üç aydan eski. Yeni tarihli formla yeni bir hazırlık dosyası açın.`,
    );
  // The papers of an export paid in advance follow the sale.
  if (formTarihi && islemTarihi < formTarihi && tur !== 'ihracat_pesin')
    uyarilar.push(
      `Ek-C formu (${formatDateTR(formTarihi)}) satıştan (${satis}) sonra düzenlenmiş görünüyor; tarihleri kontrol edin.`,
    );

  // Kinds without an entry here have no 180-day rule.
  const dayanak = DD_DAYANAK_TARIHLERI[tur];
  if (dayanak && !dayanakTarihi) uyarilar.push(dayanak.istek);
  if (dayanak && dayanakTarihi) {
    const gun = daysBetween(dayanakTarihi, islemTarihi) ?? 0;
    const baslangic = `${dayanak.ad} (${formatDateTR(dayanakTarihi)})`;
    // Day 180 is still in time; day 181 breaks the condition.
    if (gun > SATIS_SURESI_GUN.value)
      ihlaller.push(
        `${baslangic} ile satış (${satis}) arasında ${gun} gün var; döviz ${SATIS_SURESI_GUN.value} gün içinde satılmalıdır.`,
      );
    if (gun < 0) uyarilar.push(`${baslangic} satıştan (${satis}) sonra görünüyor; tarihleri kontrol edin.`);
  }

  // In a sale through an intermediary the two payees may differ.
  if (tur !== 'ihracat_aracili' && lehtarAyri(lehtarlar.anaparaLehtari, lehtarlar.destekLehtari))
    uyarilar.push(LEHTAR_UYARISI);
  return { ihlaller, uyarilar };
}

/**
 * Declared below its use, which works because kosulDenetimi reads it only when called, after the
 * module has loaded.
 */
export const LEHTAR_UYARISI =
  'Anapara ve destek lehtarları farklı yazılmış ama işlem türü aracılı ihracat değil. İşlem türünü veya lehtarları kontrol edin.';
