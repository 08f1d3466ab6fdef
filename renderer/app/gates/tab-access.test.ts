import { expect, test } from 'vitest';
import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import type { Role } from '#shared/access/roles.ts';
import { sekmeErisimi } from './tab-access.ts';

test.each<[string, Role, ModuleId[], Permission[], string, string | null]>([
  ['any other tab', 'izleyici', [], [], 'genel', null],
  ['the owner without a written right', 'sahip', ['uyum'], [], 'mevzuat', null],
  ['a closed module before a missing right', 'finans', [], [], 'mevzuat', 'Vergi ve Uyum modülü'],
  ['a missing right', 'finans', ['uyum'], [], 'mevzuat', "'Görüntüleme' yetkisi"],
])('the settings tabs weigh %s', (_, role, modules, permissions, tab, reason) => {
  const { acik, neden } = sekmeErisimi(tab, {
    id: 'u',
    username: 'u',
    displayName: 'U',
    role,
    permissions,
    allCompanies: true,
    companyIds: [],
    modules,
    mustChangePassword: false,
    previousLoginAt: null,
  });
  expect(acik).toBe(reason === null);
  if (reason) expect(neden).toContain(reason);
});
