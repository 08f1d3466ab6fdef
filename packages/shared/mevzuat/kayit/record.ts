import type { MevzuatKaynakBicimi, MevzuatKaynakTuru, MevzuatTuru, Yururluk } from './kinds.ts';
import type { MaddeTuru } from './madde-anahtari.ts';

/** An article as it is stored, with what the search finds it by. */
export interface MaddeKaydi {
  /** From 1, in the order of the text. */
  sira: number;
  tur: MaddeTuru;
  no: string;
  /** No other article of the version has it. */
  anahtar: string;
  baslik: string | null;
  metin: string;
  yururluk: Yururluk;
  metinSha256: string;
  aramaBaslik: string;
  aramaMetin: string;
}

/** One text of one source, ready for the legislation store. */
export interface MevzuatKaydi {
  belge: {
    tur: MevzuatTuru;
    numara: string | null;
    /** The document's identity in its source; the store finds it by this. */
    kaynakAnahtari: string;
    kaynakTuru: MevzuatKaynakTuru;
    ad: string;
    kurum: string | null;
    /** The day on which a law was adopted or a ruling given. */
    yayimTarihi: string | null;
    resmiGazeteTarihi: string | null;
    resmiGazeteSayisi: string | null;
    resmiUrl: string | null;
  };
  surum: {
    /** Another digest is another text. */
    sha256: string;
    kaynakSha256: string | null;
    kaynakBicimi: MevzuatKaynakBicimi;
    kaynakUrl: string | null;
    erisimTarihi: string;
    bayt: number | null;
    ad: string;
    ustBilgi: string | null;
    note: string | null;
  };
  maddeler: MaddeKaydi[];
}
