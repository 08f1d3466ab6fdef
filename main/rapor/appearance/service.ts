/*
 * Handles the requests for the brand, its logo and the report settings. What needs a dialog or an
 * asynchronous file read is done in a prepare step, whose result the handler receives as its third
 * argument. Brand changes, the logo's included, all pass through one function that merges them
 * into the stored brand. Every change of a setting is written together with an audit record of the
 * values before and after.
 */
import { readFile, stat } from 'node:fs/promises';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  raporPickFolder,
  raporSettingsGet,
  raporSettingsSave,
  settingsGetLogo,
  settingsRemoveLogo,
  settingsUpdateBrand,
  settingsUploadLogo,
} from '#shared/contracts/rapor/appearance.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { REPORT_SETTINGS_KEY, SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { assertWritableFolder } from '../output/writable-folder.ts';
import { readReportBrand, readStoredBrand } from './brand.ts';
import { readReportSettings } from './settings.ts';
import { isWholePicture } from './whole-picture.ts';

/** The logo is part of every report file. */
const LOGO_MAX_BYTES = 2 * 1024 * 1024;

interface PickedLogo {
  buffer: Uint8Array;
  originalName: string;
}

export function registerAppearance(router: Router, deps: ServiceDeps): void {
  // With no logo, or one that can't be read, null passes through and the window gets a null
  // dataUrl instead of an error.
  router.handle(settingsGetLogo, (_input, { db }) => {
    const { logo } = readReportBrand(db, deps.files);
    return {
      dataUrl: logo && `data:image/${logo.format};base64,${Buffer.from(logo.data).toString('base64')}`,
    };
  });
  router.handle(settingsUpdateBrand, changeBrand);
  // Just the brand's reference to the logo is cleared; the uploaded file isn't deleted here.
  router.handle(settingsRemoveLogo, (_input, ctx) => changeBrand({ logoFileId: '' }, ctx));
  router.handle(
    settingsUploadLogo,
    (_input, ctx, logo: PickedLogo | null) => {
      // The dialog was closed without a choice, which is an outcome of its own and changes
      // nothing.
      if (!logo) return { status: 'iptal' } as const;
      // The file is saved first because the brand needs its id.
      const file = deps.files.save(ctx.repo, {
        ...logo,
        purpose: 'logo',
        allowedKinds: ['png', 'jpeg'],
        maxBytes: LOGO_MAX_BYTES,
      });
      changeBrand({ logoFileId: file.id }, ctx);
      return { status: 'ok' } as const;
    },
    { prepare: () => pickLogo(deps) },
  );
  router.handle(raporSettingsGet, (_input, { db }) => readReportSettings(db));
  router.handle(raporSettingsSave, saveSettings);
  router.handle(raporPickFolder, (_input, _ctx, folder: string | null) => ({ folder }), {
    prepare: () => deps.pickFolder({ title: 'Raporların kaydedileceği klasörü seçin' }),
  });
}

/**
 * Fields that the change doesn't name keep their stored value. As the old brand is read leniently,
 * a malformed field is written back as its fallback.
 */
function changeBrand(change: Partial<ReturnType<typeof readStoredBrand>>, ctx: HandlerContext) {
  const before = readStoredBrand(ctx.db);
  const after = { ...before, ...change };
  putSetting(ctx.repo, SETTING_KEYS.brand, after);
  auditRecord(ctx, { table: 'settings', id: SETTING_KEYS.brand, before, after });
  return { ok: true } as const;
}

async function pickLogo({ pickFile }: ServiceDeps): Promise<PickedLogo | null> {
  const path = await pickFile({
    title: 'Logoyu seçin',
    filters: [{ name: 'PNG ya da JPEG resmi', extensions: ['png', 'jpg', 'jpeg'] }],
  });
  if (!path) return null;
  // The size is checked before the file is read, so that a huge one is never loaded into memory. A
  // file of exactly 2 MiB still passes.
  if ((await stat(path)).size > LOGO_MAX_BYTES)
    throw new ZvError(
      'DOGRULAMA',
      `Logo en çok ${formatFileSize(LOGO_MAX_BYTES)} olabilir. Daha küçük bir resim seçin.`,
    );
  const buffer = await readFile(path);
  // The dialog's filter goes by the extension alone, so the content is checked here, before
  // anything is stored.
  if (!isWholePicture(buffer))
    throw new ZvError(
      'DOGRULAMA',
      'Seçilen dosya resim olarak okunamadı. Logoyu PNG ya da JPEG olarak kaydedip yeniden seçin.',
    );
  return { buffer, originalName: path };
}

function saveSettings(after: InputOf<typeof raporSettingsSave>, ctx: HandlerContext) {
  // Has to be read before the write below: both the folder comparison and the audit record need
  // the old values.
  const before = readReportSettings(ctx.db);
  // A folder on a drive that is away just now doesn't keep the other settings from changing.
  if (after.defaultFolder && after.defaultFolder !== before.defaultFolder)
    assertWritableFolder(after.defaultFolder, 'defaultFolder');
  putSetting(ctx.repo, REPORT_SETTINGS_KEY, after);
  auditRecord(ctx, { table: 'settings', id: REPORT_SETTINGS_KEY, before, after });
  return after;
}
