/*
 * Guesses which accounting program a folder belongs to and words the finding for the user.
 * programTanI weighs its evidence in falling order: an information file that was read, then a name
 * with "zirve" in it, then one with "gms"; the first hit decides. programMesaji turns such a
 * finding into advice, or into null where none is needed. A GMS XML backup has a ready finding of
 * its own, which involves no guess by names.
 */
import { z } from 'zod';
import { foldKey } from './keys.ts';

export const programTanisiSchema = z.object({
  tur: z.enum(['zirve', 'gms', 'bilinmiyor']),
  etiket: z.string(),
  gerekce: z.string(),
  kunyeOkunabilir: z.boolean(),
});
export type ProgramTanisi = z.output<typeof programTanisiSchema>;

export const GMS_YEDEGI_TANISI: ProgramTanisi = {
  tur: 'gms',
  etiket: 'GMS.NET',
  gerekce: 'Klasörde GMS.NET XML yedeği bulundu; firmalar yedekten okundu.',
  kunyeOkunabilir: true,
};

/** Whose folder it is, by the names of its folders and files. */
export function programTanI(names: readonly string[], kunyeOkundu: boolean): ProgramTanisi {
  const mentions = (word: string) => names.some((name) => foldKey(name).includes(word));
  // A file that was read outweighs a "gms" among the names. Names alone also give zirve, but with
  // kunyeOkunabilir false, which leads programMesaji to its advice.
  if (kunyeOkundu || mentions('zirve'))
    return {
      tur: 'zirve',
      etiket: 'Zirve',
      gerekce: kunyeOkundu
        ? 'Firma klasörlerinde Zirve’nin firma tanıtım dosyası (SirketBilgileri) bulundu.'
        : 'Klasör yapısı Zirve’ye benziyor (zirvedata / zirvesystem / zirvegenel).',
      kunyeOkunabilir: kunyeOkundu,
    };
  if (mentions('gms'))
    return {
      tur: 'gms',
      etiket: 'GMS.NET',
      gerekce: 'Klasör ya da dosya adlarında GMS izi var (kesin değil).',
      kunyeOkunabilir: false,
    };
  return {
    tur: 'bilinmiyor',
    etiket: 'Tanınmadı',
    gerekce: 'Klasör yapısı bilinen bir muhasebe programına benzemiyor.',
    kunyeOkunabilir: false,
  };
}

/** What the user should know before he reads the list. */
export function programMesaji({ tur, kunyeOkunabilir }: ProgramTanisi): string | null {
  if (tur === 'gms')
    return 'GMS.NET klasöründen yalnız şirket kartları açılır. Yıl verisi için XML yedeğini “Yedek dosyası” seçeneğiyle ekleyin.';
  return kunyeOkunabilir
    ? null
    : 'Firma tanıtım dosyası bulunamadı. Firmaları veri dosyalarından bulmak için “Yıl verilerini önceden oku” düğmesine basın ya da başka bir klasör seçin.';
}
