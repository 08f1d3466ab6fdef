/*
 * Keeps the progress of the ruling download as a single settings value. Reading validates it
 * against a schema and yields null when it is absent or does not fit, so callers treat a malformed
 * record like no record.
 */
import { z } from 'zod';
import { OZELGE_TAM_DURUMLARI, type OzelgeTamKaydi } from '#shared/mevzuat/tarama/ozelge-tam.ts';
import { MEVZUAT_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../../db/connection.ts';
import type { RepoContext } from '../../../db/history/save.ts';
import { getSetting, putSetting } from '../../../db/stores/settings.ts';

const text = z.string();
const count = z.int();

/**
 * Must change together with `OzelgeTamKaydi`: a new required field makes records saved earlier
 * unreadable.
 */
const stateSchema = z.object({
  id: text,
  durum: z.enum(OZELGE_TAM_DURUMLARI),
  kanunNolari: z.array(text),
  baslangic: text,
  bitis: text,
  baslama: text,
  guncelleme: text,
  ileti: text,
  sayfa: count.nullable(),
  toplamSayfa: count.nullable(),
  suankiAy: text.nullable(),
  sonTamamlananAy: text.nullable(),
  okunanSayfa: count,
  okunan: count,
  yeni: count,
  degismeyen: count,
  atlanan: count,
  sunucuSuzgeci: z.boolean().nullable(),
  sinirAsildi: z.boolean(),
});

/** None when nothing was ever downloaded. */
export const okuOzelgeTam = (db: Db): OzelgeTamKaydi | null =>
  stateSchema.safeParse(getSetting(db, MEVZUAT_SETTING_KEYS.ozelgeTam)).data ?? null;

/**
 * Written without history, since progress is overwritten in place and just the latest state
 * counts.
 */
export const yazOzelgeTam = (repo: RepoContext, kayit: OzelgeTamKaydi): void =>
  void putSetting(repo, MEVZUAT_SETTING_KEYS.ozelgeTam, kayit, { history: false });
