import { z } from 'zod';
import { FABRIKA_SIFIRLA_ONAY_METNI } from '../../yonetim/factory-reset/confirmation.ts';
import { defineProcedure } from '../define.ts';
import { typedPassword } from '../users/auth.ts';

const managed = { permission: 'manageUsers' } as const;

export const fabrikaSifirlaOnizleme = defineProcedure({
  name: 'fabrikaSifirla.onizleme',
  description:
    'Fabrika ayarlarına sıfırlamanın neyi sileceğini, neyi bırakacağını ve yedeğin nereye alınacağını gösterir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    kullanilabilir: z.boolean(),
    /** Why no reset can be started here. */
    neden: z.string().nullable(),
    veriKlasoru: z.string(),
    pencereKlasoru: z.string(),
    varsayilanYedek: z.string(),
    varsayilanYedekBulutta: z.boolean(),
    veriKlasoruBulutta: z.boolean(),
    silinecekler: z.array(z.string()),
    silinmeyecekler: z.array(z.string()),
    /** In the data folder, but not the program's own. */
    taninmayanOgeler: z.array(z.string()),
    dosyaSayisi: z.int(),
    boyutBayt: z.int(),
  }),
  ...managed,
});

export const fabrikaSifirlaKlasorSec = defineProcedure({
  name: 'fabrikaSifirla.klasorSec',
  description: 'Sıfırlama yedeğinin içine alınacağı klasörü seçtirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    klasor: z.string().nullable(),
    /** A cloud service keeps the folder in step. */
    bulutta: z.boolean(),
  }),
  ...managed,
});

export const fabrikaSifirlaBaslat = defineProcedure({
  name: 'fabrikaSifirla.baslat',
  description:
    'Parola ve onay metniyle fabrika ayarlarına sıfırlamayı başlatır: istenirse tam yedek alır, programı kapatıp yeniden açar; veriler o açılışta silinir.',
  input: z.object({
    password: typedPassword,
    confirm: z.literal(
      FABRIKA_SIFIRLA_ONAY_METNI,
      `Onaylamak için büyük harflerle ${FABRIKA_SIFIRLA_ONAY_METNI} yazın.`,
    ),
    yedekAl: z.boolean(),
    yedekKlasoru: z.string().nullable(),
    bulutOnay: z.boolean(),
  }),
  output: z.object({ yedekYolu: z.string().nullable(), mesaj: z.string() }),
  ...managed,
  // It closes the database for writes and writes its audit row before that: no writing operation of the usual kind.
});

export const fabrikaSifirlaContracts = [
  fabrikaSifirlaOnizleme,
  fabrikaSifirlaKlasorSec,
  fabrikaSifirlaBaslat,
] as const;
