/*
 * Keeps the latest state of each source in one settings value, checked against a schema when read
 * and written back whole.
 */
import { z } from 'zod';
import type { KaynakDurumu, KaynakKodu } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import { MEVZUAT_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';

const statesSchema = z.record(
  z.string(),
  z.object({ at: z.string(), ok: z.boolean(), ileti: z.string().nullable() }),
);

/** By source; one that was never tried has none. */
export const okuKaynakDurumlari = (db: Db): Partial<Record<KaynakKodu, KaynakDurumu>> =>
  statesSchema.safeParse(getSetting(db, MEVZUAT_SETTING_KEYS.kaynakDurumlari)).data ?? {};

/**
 * Merges into the stored record so other sources keep their entries; a record that fails the
 * schema reads as empty and is replaced by this one entry.
 */
export const yazKaynakDurumu = (repo: RepoContext, kaynak: KaynakKodu, durum: KaynakDurumu): void =>
  void putSetting(
    repo,
    MEVZUAT_SETTING_KEYS.kaynakDurumlari,
    { ...okuKaynakDurumlari(repo.db), [kaynak]: durum },
    { history: false },
  );
