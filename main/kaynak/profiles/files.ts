// Profiles as users see them, and as files that go from one installation to another.
import { readFile, stat, writeFile } from 'node:fs/promises';
import { basename } from 'node:path';
import type { ResultOf } from '#shared/contracts/define.ts';
import {
  kaynakProfilDisaAktar,
  kaynakProfilIceAktar,
  kaynakProfiller,
  type SourceProfileView,
} from '#shared/contracts/kaynak/kesif.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { parseSourceProfile } from '#shared/kaynak/mapping/profile.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { sourceProfiles } from '../../db/schema/index.ts';
import { listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { listSourceProfiles, type SourceProfileRow } from '../../db/stores/kaynak/source-profiles.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { profileColumns, profileOf } from './profile.ts';

/**
 * One mebibyte, the limit that the refusal in readProfileFile names to the user.
 */
const LARGEST_PROFILE_BYTES = 1024 * 1024;

/**
 * Export does its work in prepare, because it writes a file but changes nothing in the database.
 * Import is split: prepare picks and parses the file, then addProfile stores the result.
 */
export function registerProfileHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakProfiller, (_input, ctx) => visibleProfiles(ctx).map(profileDto));
  router.handle(
    kaynakProfilDisaAktar,
    (_input, _ctx, outcome: ResultOf<typeof kaynakProfilDisaAktar>) => outcome,
    {
      prepare: ({ profileId }, ctx) => exportProfile(runtime, ctx, profileId),
    },
  );
  router.handle(kaynakProfilIceAktar, addProfile, { prepare: () => readProfileFile(runtime) });
}

/**
 * Values from the parsed JSON go before those of the row. If the JSON yields no profile, the row
 * is still shown with its own program and note, and hasMapping is false, as it is for a profile
 * that holds only candidates.
 */
function profileDto(row: SourceProfileRow): SourceProfileView {
  const { program = row.program, note, mapping = null, candidates = {} } = profileOf(row) ?? {};
  return { ...row, program, note: note ?? row.note ?? '', hasMapping: mapping !== null, mapping, candidates };
}

/** A profile that only other people's companies use tells of those companies by its name and its firm filter. */
function visibleProfiles({ db, scope }: HandlerContext): SourceProfileRow[] {
  // Archived sources count as users too. For a scope of all companies the map stays empty, and the
  // filter below then lets every profile through by its ?? true.
  const users = Map.groupBy(
    scope.all ? [] : listDataSources(db, { includeArchived: true }),
    ({ profileId }) => profileId,
  );
  // Built-in profiles and those without a source are shown to everyone. One used by companies 1
  // and 2 is shown to a user whose scope holds 2, but not to one whose scope holds only 3.
  return listSourceProfiles(db).filter(
    ({ id, source }) =>
      source === 'yerlesik' || (users.get(id)?.some(({ companyId }) => scope.ids.has(companyId)) ?? true),
  );
}

async function exportProfile(
  runtime: KaynakRuntime,
  ctx: HandlerContext,
  id: string,
): Promise<ResultOf<typeof kaynakProfilDisaAktar>> {
  // Searching the visible profiles gives one outside the scope the same not-found error as an
  // unknown id.
  const row = visibleProfiles(ctx).find((profile) => profile.id === id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kaynak profili'));
  const profile = profileOf(row);
  if (!profile) throw new ZvError('DOGRULAMA', 'Profil okunamadı.');
  // Keeps letters and digits of any script, blanks, _ and -. 'Firma 3.0/A' becomes 'Firma 30A',
  // and a name made of nothing but other signs becomes 'profil'.
  const name = row.name.replace(/[^\p{L}\p{N} _-]/gu, '').trim() || 'profil';
  const path = await runtime.saveFile('Kaynak profilini kaydet', `${name}.zvprofil.json`);
  if (!path) return { status: 'iptal' };
  await writeFile(path, `${JSON.stringify(profile, null, 2)}\n`);
  return { status: 'ok', fileName: basename(path) };
}

async function readProfileFile(runtime: KaynakRuntime) {
  const path = await runtime.pickFile('Kaynak profili (JSON) dosyasını seçin', [
    { name: 'Kaynak profili', extensions: ['json'] },
  ]);
  if (!path) return null;
  // The size is tested before the file is loaded into memory.
  if ((await stat(path)).size > LARGEST_PROFILE_BYTES)
    throw new ZvError('DOGRULAMA', 'Profil dosyası 1 MB sınırını aşıyor.');
  // TextDecoder drops a leading byte order mark, which JSON doesn't allow.
  const { profile, errors } = parseSourceProfile(new TextDecoder().decode(await readFile(path)));
  if (!profile) throw new ZvError('DOGRULAMA', `Profil dosyası geçersiz: ${errors.slice(0, 3).join(' ')}`);
  return { profile, fileName: basename(path) };
}

function addProfile(
  _input: unknown,
  ctx: HandlerContext,
  file: Awaited<ReturnType<typeof readProfileFile>>,
): ResultOf<typeof kaynakProfilIceAktar> {
  if (!file) return { status: 'iptal' };
  const { fileName } = file;
  // No id is passed, so the import adds a profile of its own instead of replacing one with the
  // same name.
  const row = saveWithHistory(
    sourceProfiles,
    profileColumns(file.profile),
    ctx.repo,
    'Profil dosyadan alındı',
  );
  ctx.audit({ entityTable: 'source_profiles', entityId: row.id, after: { name: row.name, fileName } });
  return { status: 'ok', profile: profileDto(row), fileName };
}
