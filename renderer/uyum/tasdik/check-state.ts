/*
 * Keeps the state of one check and converts it: from a read PDF or a saved record into the form,
 * and from the form into the input that is sent. Amounts live as text in the state and become
 * minor units in `inputOf`. That function also gives a key, by which a result can be matched to
 * the input it was computed from.
 */
import type { Teblig49Girdi } from '#shared/contracts/uyum/teblig49.ts';
import type { Teblig49Kayit, Teblig49Okuma, Teblig49Sonuc } from '#shared/contracts/uyum/teblig49-records.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { tutarMetniniCoz } from '#shared/uyum/teblig49/amount-text.ts';
import { kalemGruplari, type VergiTuru } from '#shared/uyum/teblig49/items.ts';

/** The communique applies from this year on. */
export const FIRST_YEAR = 2025;

/** Where the amounts came from, as saving sends it. */
interface Origin {
  kaynak: Teblig49Kayit['kaynak'];
  kimlik?: Teblig49Okuma['kimlik'];
  pdf?: Pick<Teblig49Okuma['kaynak'], 'dosyaAdi' | 'sha256' | 'uploadedFileId'>;
  okumaNotlari?: Teblig49Kayit['okuma'];
}

export interface CheckState {
  vergiTuru: VergiTuru;
  /** Empty for the year alone. */
  periodId: string;
  yil: number;
  texts: Readonly<Record<string, string>>;
  /** Items that still hold what the PDF said. */
  fromPdf: readonly string[];
  hideEmpty: boolean;
  origin: Origin;
  /** The user has compared what was read with the return. */
  confirmed: boolean;
  evaluated?: { result: Teblig49Sonuc; key: string; savedId?: string } | undefined;
}

/**
 * Starts with the previous year but never before the first one: 2027 gives 2026, while 2025 gives
 * 2025.
 */
export const emptyCheck = (periodId: string, thisYear: number): CheckState => ({
  periodId,
  texts: {},
  fromPdf: [],
  hideEmpty: false,
  confirmed: false,
  vergiTuru: 'KV',
  yil: Math.max(thisYear - 1, FIRST_YEAR),
  origin: { kaynak: 'elle' },
});

/** What is sent: only the amounts of the chosen tax. */
export function inputOf({ vergiTuru, periodId, yil, texts }: CheckState, companyId: string | null) {
  // Walks the items of the chosen tax, so texts of other items remain in the state but are not
  // sent. The fixed order also keeps the key independent of the order of typing.
  const read = kalemGruplari(vergiTuru === 'GV').flatMap(({ kalemler }) =>
    kalemler.map(({ id }) => ({ id, minor: tutarMetniniCoz(texts[id] ?? '') })),
  );
  // Zero is a number and is kept; only blank or unreadable amounts drop out.
  const tutarlar = Object.fromEntries(
    read.flatMap(({ id, minor }) => (typeof minor === 'number' ? [[id, minor]] : [])),
  );
  const girdi: Teblig49Girdi = { companyId, periodId: periodId || null, yil, vergiTuru, tutarlar };
  return {
    girdi,
    key: JSON.stringify(girdi),
    unreadable: read.filter(({ minor }) => minor === 'okunamadi').map(({ id }) => id),
  };
}

/**
 * Replaces all earlier texts, typed ones included. The old result and confirmation go too, as they
 * belonged to other amounts. A year read from the PDF counts only from 2025 on; with 2024 the
 * state keeps its year.
 */
export const okumaUygula = (state: CheckState, okuma: Teblig49Okuma): CheckState => ({
  ...state,
  texts: Object.fromEntries(okuma.bulunan.map(({ id, tutarMinor }) => [id, minorToMoneyText(tutarMinor)])),
  fromPdf: okuma.bulunan.map(({ id }) => id),
  yil: okuma.yilKaynagi === 'pdf' && okuma.yil >= FIRST_YEAR ? okuma.yil : state.yil,
  hideEmpty: okuma.bulunan.length > 0,
  origin: { kaynak: okuma.kaynak.tur, kimlik: okuma.kimlik, pdf: okuma.kaynak, okumaNotlari: okuma },
  confirmed: false,
  evaluated: undefined,
});

/** The record keeps its file's name and digest, so that it can be saved again. */
export function checkOfRecord(record: Teblig49Kayit, companyId: string | null): CheckState {
  const { kaynak, pdfDosyaAdi: dosyaAdi, pdfSha256: sha256, uploadedFileId, sonuc, vergiTuru, yil } = record;
  // The record's period is taken over only under its own company; otherwise it becomes empty,
  // meaning the year alone.
  const state: CheckState = {
    vergiTuru,
    yil,
    fromPdf: [],
    hideEmpty: true,
    confirmed: true,
    periodId: (record.companyId === companyId && record.periodId) || '',
    texts: Object.fromEntries(
      Object.entries(record.tutarlar).map(([id, minor]) => [id, minorToMoneyText(minor)]),
    ),
    origin: {
      kaynak,
      kimlik: { unvan: record.unvan ?? '', vkn: record.vkn ?? '', donem: record.beyannameDonemi ?? '' },
      okumaNotlari: record.okuma,
      ...(dosyaAdi && sha256 && { pdf: { dosyaAdi, sha256, uploadedFileId } }),
    },
  };
  // The key is computed from the rebuilt state, so the saved result matches until an edit changes
  // the input.
  return sonuc
    ? { ...state, evaluated: { result: sonuc, key: inputOf(state, companyId).key, savedId: record.id } }
    : state;
}
