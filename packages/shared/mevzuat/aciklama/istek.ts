/** A passage that a generated text may rest on. */
export interface AciklamaKaynagi {
  /** The number by which the text cites it: [1]. */
  no: number;
  /** Where it comes from. */
  atif: string;
  metin: string;
}

export interface AciklamaIstegi {
  gorev: 'arastirma-ozeti' | 'ozelge-ozeti' | 'rapor-sorusu' | 'kart-aciklamasi';
  talimat: string;
  soru: string;
  kaynaklar: readonly AciklamaKaynagi[];
}

/** Writes short explanations. The program has none of its own: whoever runs it may install one. */
export type AciklamaUretici = (request: AciklamaIstegi) => Promise<string>;
