/** "Kur farkı", "Kur değ. farkı", "Döviz değerlemesi", "Kambiyo zararı": not what an expert values, nor his fee. */
export const REVALUATION = new RegExp(
  [
    String.raw`\b(kur|kambiyo)\W*(deg\w*\W+)?(fark|zarar|kar(i|lar\w*)?\b)`,
    String.raw`\b(kur|doviz)\w*\W+deger(?! (kayb|kazan))`,
    String.raw`(?<!\b(gayrimenkul|tasinmaz|arsa|arazi|bina|makin\w*|sirket|marka|stok|ekspertiz)\w* )\bdegerleme\w*\b(?! (rapor|ucret|hizmet|bedel))`,
  ].join('|'),
);

/**
 * "Döviz satışı kur farkı", "Forward kur farkı" and "Kur farkı tahsilatı" move lira, too. Whoever values "Satıcılar" or a
 * "Vadeli hesap" at the "döviz alış kuru" trades nothing.
 */
export const TRADED =
  /\b(sati(?!ci|s kur(u| deg))|bozdur|bozum|alis(?! kur(u| deg))|alim|arbitraj|tahsil|odeme|havale|virman|fatura|forward|vadeli (islem|kontrat|sozlesme)|viop|turev|swap|opsiyon)/;
