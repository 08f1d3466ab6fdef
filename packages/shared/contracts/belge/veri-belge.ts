import { z } from 'zod';
import { BELGE_TURLERI } from '../../belge/turler.ts';
import { defineProcedure } from '../define.ts';
import { idSchema } from '../fields.ts';

const done = z.object({ ok: z.literal(true) });

/** A picked document with what it is taken for. */
export const belgeSecimiSchema = z.object({
  dosyaAdi: z.string(),
  /** In lower case, without the dot. */
  uzanti: z.string(),
  boyutBayt: z.int(),
  /** The best first. */
  adaylar: z.array(z.object({ kod: z.enum(BELGE_TURLERI), puan: z.number(), neden: z.string() })),
  oneri: z.enum(BELGE_TURLERI).nullable(),
  guven: z.enum(['yuksek', 'orta', 'dusuk']),
  /** Otherwise only its name speaks for the type. */
  icerikOkundu: z.boolean(),
});
export type BelgeSecimi = z.output<typeof belgeSecimiSchema>;

export const veriBelgeSec = defineProcedure({
  name: 'veriBelge.sec',
  description:
    'Yüklenecek belgeyi seçtirir, türünü önerir ve dosyayı türün yükleme akışı için ayırır. Hiçbir kaydı değiştirmez.',
  input: z.object({
    companyId: idSchema,
    /** Takes the file that was opened with the program, if one waits, and asks for none. */
    acilan: z.boolean().default(false),
  }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('ok'), ...belgeSecimiSchema.shape }),
    z.object({ status: z.literal('iptal') }),
  ]),
  permission: 'import',
});

export const veriBelgeTurSec = defineProcedure({
  name: 'veriBelge.turSec',
  description:
    'Seçilen belgeyi türünün yükleme akışına bağlar; akış dosyayı yeniden sormaz. Süresi dolan ya da başka oturumda seçilen dosyayı bağlamaz.',
  input: z.object({ tur: z.enum(BELGE_TURLERI) }),
  output: done,
  permission: 'import',
});

export const veriBelgeBirak = defineProcedure({
  name: 'veriBelge.birak',
  description: 'Seçilen belgeyi yüklemeden bırakır. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: done,
  permission: 'read',
});

export const veriBelgeContracts = [veriBelgeSec, veriBelgeTurSec, veriBelgeBirak] as const;
