export type KaynakHataKodu = 'zaman_asimi' | 'izin_yok' | 'ag_kapali' | 'bulunamadi' | 'bicim' | 'sunucu';

/** The source can't be reached or refused the request. Its message is a finished sentence. */
export class KaynakHatasi extends Error {
  override readonly name = 'KaynakHatasi';
  readonly kullaniciyaGosterilir = true;
  readonly kod: KaynakHataKodu;
  /** The status of an HTTP answer. */
  readonly durum: number | null;

  constructor(kod: KaynakHataKodu, message: string, durum: number | null = null, options?: ErrorOptions) {
    super(message, options);
    this.kod = kod;
    this.durum = durum;
  }
}

/** An answer came, but not in the form in which its source used to send it. Nothing is written of it. */
export class KaynakBicimiHatasi extends Error {
  override readonly name = 'KaynakBicimiHatasi';
  readonly kullaniciyaGosterilir = true;
  readonly code = 'KAYNAK_BICIMI';
  readonly kaynak: string;
  /** What is missing, as a sentence. */
  readonly neden: string;

  constructor(kaynak: string, neden: string) {
    super(
      `Kaynak biçimi tanınamadı (${kaynak}): ${neden} Sayfa yapısı değişmiş ya da dosya bozuk olabilir; hiçbir kayıt yazılmadı.`,
    );
    this.kaynak = kaynak;
    this.neden = neden;
  }
}
