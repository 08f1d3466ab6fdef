/*
 * Tells the signed-in user why a module's screens are missing from his menu and, if his role is
 * 'sahip', offers to switch them on for him. The hint and the toast button are built from the same
 * module ids. The button runs open, which reads the user's own record, merges the modules into its
 * overrides and saves it.
 */
import { notifyError, notifySuccess, type ToastAction } from '#kit/messages/toasts.ts';
import { useAuth } from '#kit/session/auth.ts';
import { MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { call } from '../api/call.ts';
import { useApiMutation } from '../api/hooks.ts';

const list = new Intl.ListFormat('tr');
const labelsOf = (modules: readonly ModuleId[]) => list.format(modules.map((id) => MODULE_LABELS[id]));

/** The modules that are off for the signed-in user: why a screen is missing, and how he gets it. */
export function useOwnModules() {
  const { user } = useAuth();
  const { mutateAsync, isPending } = useApiMutation('users.setPermissions');
  // Nobody else may switch on what he doesn't have himself.
  const mayOpen = user?.role === 'sahip';

  async function open(modules: readonly ModuleId[]) {
    const own = (await call('users.list', {})).find(({ id }) => id === user?.id);
    if (!own) return;
    // The version and permissions go back as just read; only the overrides change.
    const { id, version, permissions, moduleOverrides } = own;
    // Earlier overrides of the same modules go first: a off and b on, opened with [a], become b
    // on, a on.
    const others = moduleOverrides.filter(({ moduleId }) => !modules.includes(moduleId));
    const opened = modules.map((moduleId) => ({ moduleId, enabled: true }));
    await mutateAsync({ id, version, permissions, moduleOverrides: [...others, ...opened] });
    notifySuccess(`${labelsOf(modules)} sizin için de açıldı; ekranları menüye geldi.`);
  }

  return {
    busy: isPending,
    hintFor: (modules: readonly ModuleId[]) =>
      `Menünüze gelmesi için ${labelsOf(modules)} modülü sizin kullanıcınızda da açık olmalı.${
        mayOpen ? '' : ' Programın sahibi bunu Yönetim > Kullanıcılar ve Yetkiler ekranından açabilir.'
      }`,
    offer: (modules: readonly ModuleId[]): ToastAction | undefined =>
      mayOpen ? { label: 'Benim için aç', run: () => void open(modules).catch(notifyError) } : undefined,
  };
}
