import type { ModuleId } from '#shared/access/modules.ts';
import {
  BELGE_TURLERI,
  BELGE_TURU_TANIMLARI,
  type BelgeTuru,
  belgeTuruAkisKimligi,
} from '#shared/belge/turler.ts';
import type { BelgeSecimi } from '#shared/contracts/belge/veri-belge.ts';
import { BELGE_AKIS_BILESENLERI } from './flows.tsx';

/** The user may bring in documents of the type here. */
export const turErisilebilir = (tur: BelgeTuru, canModule: (id: ModuleId) => boolean): boolean =>
  belgeTuruAkisKimligi(tur) in BELGE_AKIS_BILESENLERI && canModule(BELGE_TURU_TANIMLARI[tur].modul);

export interface TurSecenegi {
  kod: BelgeTuru;
  ad: string;
  onerilen: boolean;
}

type Picked = Pick<BelgeSecimi, 'uzanti' | 'oneri'>;

const acceptsExtension = (tur: BelgeTuru, uzanti: string) =>
  BELGE_TURU_TANIMLARI[tur].uzantilar.includes(uzanti);

/** The types that a picked file can have for this user, the suggested one first. */
export function turSecenekleri(
  { uzanti, oneri }: Picked,
  canModule: (id: ModuleId) => boolean,
): TurSecenegi[] {
  return BELGE_TURLERI.filter((tur) => acceptsExtension(tur, uzanti) && turErisilebilir(tur, canModule))
    .map((kod) => ({ kod, ad: BELGE_TURU_TANIMLARI[kod].ad, onerilen: kod === oneri }))
    .sort((a, b) => Number(b.onerilen) - Number(a.onerilen));
}

/** The type that is chosen first: the one the screen was opened for, if the file can be that, else the suggestion. */
export const baslangicTuru = (
  { uzanti, oneri }: Picked,
  istenenTur: BelgeTuru | undefined,
): BelgeTuru | null => (istenenTur && acceptsExtension(istenenTur, uzanti) ? istenenTur : oneri);

export function taniCumlesi({
  dosyaAdi,
  oneri,
  guven,
  icerikOkundu,
}: Pick<BelgeSecimi, 'dosyaAdi' | 'oneri' | 'guven' | 'icerikOkundu'>): string {
  if (!oneri) return `“${dosyaAdi}” dosyasının türünü tanıyamadık; aşağıdaki listeden türü siz seçin.`;
  const { ad } = BELGE_TURU_TANIMLARI[oneri];
  const dayanak = icerikOkundu ? 'dosya adına ve ilk satırlarına' : 'dosya adına ve uzantısına';
  return guven === 'yuksek'
    ? `“${dosyaAdi}” büyük olasılıkla ${ad}. Tanıma ${dayanak} dayanır; yanlışsa türü değiştirin.`
    : `“${dosyaAdi}” için ${ad} önerildi; ${dayanak} bakılarak emin olunamadı. Türü doğrulayın ya da değiştirin.`;
}
