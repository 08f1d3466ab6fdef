// What a run needs before it can look at anything. The first refusal ends the run.
import { randomBytes } from 'node:crypto';
import type { Core } from '#main/start/core.ts';
import { OPTIONAL_MODULES } from '#shared/access/modules.ts';
import { PERMISSIONS } from '#shared/access/permissions.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { DEFAULT_CLOSED_MENU_GROUPS } from '#shared/yonetim/interface/menu.ts';
import type { ShellPage } from '#shell/types.ts';
import { call } from './call.ts';
import { reloadAndWait } from './probes.ts';

export const OWNER = 'smoke';
const RATES = { USD: '41,9277', EUR: '48,1234', GBP: '55,6789' };

/** The owner's password lives only in memory. Success signs the owner in. */
export async function createSmokeOwnerAndCompany(
  core: Core,
): Promise<{ companyId: string; password: string }> {
  const password = `Smoke-${randomBytes(9).toString('base64url')}`;
  await call(core, 'Sahip oluşturulamadı', 'auth.setupOwner', {
    username: OWNER,
    displayName: 'Smoke Testi',
    password,
    passwordConfirm: password,
  });
  const company = await call(core, 'Şirket oluşturulamadı', 'companies.create', {
    code: 'SMK',
    name: 'Smoke Deneme A.Ş.',
    companyType: 'AS',
    groupRole: 'ana',
    naceCode: '46.90',
  });
  return { companyId: company.id, password };
}

async function smokeOwner(core: Core) {
  const users = await call(core, 'Kullanıcılar okunamadı', 'users.list', {});
  const owner = users.find(({ username }) => username === OWNER);
  if (!owner) throw new Error('Smoke sahibi bulunamadı.');
  return owner;
}

/** Afterwards every screen can be reached. */
export async function enableOptionalModules(core: Core): Promise<void> {
  const { id, version } = await smokeOwner(core);
  await call(core, 'İsteğe bağlı modüller açılamadı', 'users.setPermissions', {
    id,
    version,
    permissions: [...PERMISSIONS],
    moduleOverrides: OPTIONAL_MODULES.map((moduleId) => ({ moduleId, enabled: true })),
  });
  for (const groupId of DEFAULT_CLOSED_MENU_GROUPS)
    await call(core, `Menü başlığı açılamadı (${groupId})`, 'menu.update', { groupId, enabled: true });
}

/** Today's rates, as a user types them: the run has no network. */
export async function smokeFxSeed(
  core: Pick<Core, 'router'>,
): Promise<{ rateDate: string; currencies: string[] }> {
  const rateDate = localDateIso(new Date());
  for (const [currency, forexSelling] of Object.entries(RATES))
    await call(core, `Smoke kuru kaydedilemedi (${currency})`, 'kur.manualEntry', {
      rateDate,
      currency,
      forexSelling,
    });
  return { rateDate, currencies: Object.keys(RATES) };
}

/** The choice with which the window starts the next time. */
export async function baglamYaz(
  page: ShellPage,
  core: Core,
  choice: { companyId: string; periodId: string | null },
): Promise<void> {
  const key = `zv.baglam.${(await smokeOwner(core)).id}`;
  await page.run(`localStorage.setItem(${JSON.stringify(key)}, ${JSON.stringify(JSON.stringify(choice))})`);
}

/** Makes a company and a period, its first unless another or none is wanted, the window's choice. */
export async function baglamKur(
  page: ShellPage,
  core: Core,
  companyId: string,
  wanted?: string | null,
): Promise<{ ok: boolean; screen: string }> {
  const [first] = await call(core, 'Dönemler okunamadı', 'periods.list', { companyId });
  await baglamYaz(page, core, { companyId, periodId: wanted === undefined ? (first?.id ?? null) : wanted });
  return reloadAndWait(page, 'ana');
}
