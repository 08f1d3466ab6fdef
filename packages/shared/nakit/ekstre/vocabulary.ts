/**
 * Fixes the words that the other code uses for bank statements and their movements: formats, match
 * states, kinds of records, applied actions, similarity and the source of a class. Where a tuple
 * is marked `as const`, its union type is read off it, so a word is added in the tuple alone. The
 * label tables are full Records over those unions: a new word without its Turkish label doesn't
 * compile.
 */
export const STATEMENT_FORMATS = ['csv', 'mt940', 'excel'] as const;
export type StatementFormat = (typeof STATEMENT_FORMATS)[number];

export const STATEMENT_FORMAT_LABELS: Readonly<Record<StatementFormat, string>> = {
  csv: 'CSV',
  mt940: 'MT940',
  excel: 'Excel',
};

/** "yok": a user has marked that nothing in the books stands for the movement. */
export const MATCH_STATUSES = ['eslesmedi', 'otomatik', 'manuel', 'yok'] as const;
export type MatchStatus = (typeof MATCH_STATUSES)[number];

export const MATCH_STATUS_LABELS: Readonly<Record<MatchStatus, string>> = {
  eslesmedi: 'Eşleşmedi',
  otomatik: 'Otomatik eşleşti',
  manuel: 'Elle eşleşti',
  yok: 'Karşılığı yok',
};

/**
 * False covers two states: nothing was found yet ('eslesmedi'), and a user's word that there is
 * nothing to find ('yok').
 */
export const isMatched = ({ matchStatus }: { matchStatus: MatchStatus }): boolean =>
  matchStatus === 'otomatik' || matchStatus === 'manuel';

export type MatchTable =
  | 'installments'
  | 'products'
  | 'payments'
  | 'cheques'
  | 'promissory_notes'
  | 'cashflow_items'
  | 'collection_promises';

export const CANDIDATE_KINDS = [
  'taksit',
  'urun',
  'cek_alinan',
  'cek_yazilan',
  'borc_senedi',
  'alacak_senedi',
  'tahsilat',
  'tahsilat_sozu',
  'odeme',
] as const;
export type CandidateKind = (typeof CANDIDATE_KINDS)[number];

export const APPLIED_ACTIONS = [
  'taksit_odendi',
  'urun_odendi',
  'tahsilat_gerceklesti',
  'odeme_gerceklesti',
  'cek_tahsil_edildi',
  'cek_odendi',
  'senet_odendi',
  'senet_tahsil_edildi',
  'soz_tahsil_edildi',
] as const;
export type AppliedAction = (typeof APPLIED_ACTIONS)[number];

/**
 * The other actions give false, 'cek_odendi' and 'senet_odendi' included. An action added to the
 * tuple gives false, too, without a compile error.
 */
export const recordsPayment = (action: AppliedAction): boolean =>
  action === 'taksit_odendi' || action === 'urun_odendi';

/** In the order of their rank. */
export const SIMILARITY_BANDS = ['yok', 'zayif', 'orta', 'guclu'] as const;
export type SimilarityBand = (typeof SIMILARITY_BANDS)[number];

export const SIMILARITY_BAND_LABELS: Readonly<Record<SimilarityBand, string>> = {
  yok: 'Açıklama benzemiyor',
  zayif: 'Açıklama az benziyor',
  orta: 'Açıklama benziyor',
  guclu: 'Açıklama çok benziyor',
};

export type MoneyDirection = 'giris' | 'cikis';

/** A movement of nothing counts as money in. */
export const directionOf = (amountMinor: number): MoneyDirection => (amountMinor < 0 ? 'cikis' : 'giris');

/** In the order of their precedence, but for a weak match, which comes after the keyword. */
export const FLOW_CLASS_SOURCES = [
  'kullanici',
  'kural',
  'muavin',
  'eslesme',
  'anahtar',
  'varsayilan',
] as const;
/**
 * ledgerRule gives 'muavin', recordRule 'eslesme' and keywordRule 'anahtar'.
 */
export type FlowClassSource = (typeof FLOW_CLASS_SOURCES)[number];

export const FLOW_CLASS_SOURCE_LABELS: Readonly<Record<FlowClassSource, string>> = {
  kullanici: 'Kullanıcı düzeltmesi',
  kural: 'Ekstre kuralı',
  muavin: 'Muavin karşı hesabı',
  eslesme: 'Eşleşen kayıt',
  anahtar: 'Anahtar sözcük',
  varsayilan: 'Varsayılan',
};

/**
 * 'her' is added for rules that hold both ways; directionOf never returns it for a movement.
 */
export const STATEMENT_RULE_DIRECTION_LABELS: Readonly<Record<MoneyDirection | 'her', string>> = {
  her: 'Her iki yön (giriş ve çıkış)',
  giris: 'Giriş (hesaba gelen para)',
  cikis: 'Çıkış (hesaptan giden para)',
};

export const APPLIED_HINT = 'Önerisi uygulanmış satırda önce ilgili ödemeyi veya durumu geri alın.';
