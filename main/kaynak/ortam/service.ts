/*
 * Registers the procedures that look at this computer and its network while a source is set up,
 * save the computer's role and produce the setup scripts. Work outside the database runs in
 * prepare, whose result reaches the handler as its third argument, to be returned as it is or
 * joined with stored data. The role lives in one settings row, whose version keeps one save from
 * silently overwriting another.
 */
import { writeFile } from 'node:fs/promises';
import { basename } from 'node:path';
import type { InputOf, ProcedureContract, ResultOf } from '#shared/contracts/define.ts';
import {
  kaynakAgDenetimi,
  kaynakAgTara,
  kaynakBetikDisaAktar,
  kaynakBetikler,
  kaynakOrnekler,
  kaynakRolKaydet,
  kaynakRolTespit,
  kaynakUzakTani,
  type RoleDetection,
  type SavedRole,
  savedRoleSchema,
} from '#shared/contracts/kaynak/ortam.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { SCRIPT_TITLES, scripts } from '#shared/kaynak/ortam/scripts.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { KaynakRuntime } from '../runtime.ts';

const SETUP_ROLE_KEY = 'kurulum.bilgisayarRolu';

/** An operation whose whole work lies outside the database. */
function handleOutside<C extends ProcedureContract>(
  router: Router,
  contract: C,
  prepare: (input: InputOf<C>) => Promise<ResultOf<C>>,
): void {
  router.handle(contract, (_input, _ctx, result: ResultOf<C>) => result, { prepare });
}

export function registerOrtamHandlers(runtime: KaynakRuntime): void {
  const { router, ortam } = runtime;
  handleOutside(router, kaynakOrnekler, () => ortam().scanInstances());
  handleOutside(router, kaynakAgDenetimi, ({ instance }) => ortam().checkNetwork(instance));
  handleOutside(router, kaynakAgTara, ({ timeoutMs }) => ortam().discover(timeoutMs));
  handleOutside(router, kaynakUzakTani, (target) => ortam().diagnose(target));
  // Detection starts from a fresh scan of the instances. The saved role is read in the handler,
  // after detection has ended, so a role saved meanwhile is still seen.
  router.handle(
    kaynakRolTespit,
    (_, { db }, found: Omit<RoleDetection, 'confirmed'>) => ({ ...found, confirmed: savedRole(db) }),
    { prepare: async () => ortam().detect((await ortam().scanInstances()).instances) },
  );
  router.handle(kaynakRolKaydet, saveRole);
  router.handle(kaynakBetikler, scripts);
  handleOutside(router, kaynakBetikDisaAktar, (order) => exportScript(runtime, order));
}

/**
 * Null means either that no role was saved or that the stored value doesn't fit the schema. The
 * version is not part of the stored value but comes from its settings row.
 */
function savedRole(db: Db): SavedRole | null {
  const saved = savedRoleSchema.omit({ version: true }).safeParse(getSetting(db, SETUP_ROLE_KEY)).data;
  const row = getSettingRow(db, SETUP_ROLE_KEY);
  return saved && row ? { ...saved, version: row.version } : null;
}

function saveRole({ version, ...choice }: InputOf<typeof kaynakRolKaydet>, ctx: HandlerContext): SavedRole {
  const current = savedRole(ctx.db);
  // Version 0 stands for no readable role. After a first save has produced version 1, another save
  // with 0 is refused, and the error carries the current role.
  if ((current?.version ?? 0) !== version)
    throw new ZvError('SURUM_CAKISMASI', null, { table: 'settings', id: SETUP_ROLE_KEY, current });
  // Time and user come from the context, not from the caller's input.
  const saved = { ...choice, at: ctx.now, userId: ctx.requireUser().id };
  const row = putSetting(ctx.repo, SETUP_ROLE_KEY, saved);
  ctx.audit({ entityTable: 'settings', entityId: SETUP_ROLE_KEY, before: current, after: choice });
  return { ...saved, version: row.version };
}

const SAVE_DIALOGS = {
  powershell: {
    title: 'Hazırlık betiğini kaydet',
    filters: [{ name: 'PowerShell betiği', extensions: ['ps1'] }],
  },
  sql: { title: 'Okuyucu kullanıcı betiğini kaydet', filters: [{ name: 'SQL betiği', extensions: ['sql'] }] },
};
const NOT_RUN = 'Zevra betiği çalıştırmaz; sunucuda yönetici olarak siz çalıştırırsınız.';
/** Without it Windows PowerShell reads the file in the system's code page. */
const BYTE_ORDER_MARK = '\uFEFF';

async function exportScript(
  { deps, saveFile }: KaynakRuntime,
  { kind, target, ...order }: InputOf<typeof kaynakBetikDisaAktar>,
): Promise<ResultOf<typeof kaynakBetikDisaAktar>> {
  // The kind is the key to the script text, its title, its dialog and its file name alike, so a
  // new kind needs an entry in each of them.
  const { [kind]: text, fileNames } = scripts(order);
  const title = SCRIPT_TITLES[kind];
  // The clipboard gets the bare text, since the byte order mark matters only to a program that
  // reads the file.
  if (target === 'pano') {
    await deps.yonetim.platform.copyToClipboard(text);
    return { status: 'ok', fileName: null, message: `${title} panoya kopyalandı. ${NOT_RUN}` };
  }
  const path = await saveFile(SAVE_DIALOGS[kind].title, fileNames[kind], SAVE_DIALOGS[kind].filters);
  // A dialog closed without a path is an outcome of its own, not an error, and nothing is written.
  if (!path) return { status: 'iptal', fileName: null, message: null };
  await writeFile(path, BYTE_ORDER_MARK + text);
  const fileName = basename(path);
  return { status: 'ok', fileName, message: `${title} ${fileName} adıyla kaydedildi. ${NOT_RUN}` };
}
