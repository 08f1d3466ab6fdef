/*
 * Tests that the registry refuses a malformed or repeated code, and which rights open a report.
 * Both tests draw on one factory whose reports need the module analiz and the permissions export
 * and history.
 */
import { expect, test } from 'vitest';
import type { SessionUser } from '#shared/access/session-user.ts';
import { type ReportDefinition, ReportRegistry, reportLockedReason } from './registry.ts';

const report = (code: string): ReportDefinition => ({
  code,
  moduleId: 'analiz',
  title: 'Deneme',
  description: '',
  permission: 'export',
  requires: ['history'],
  build: () => ({ code, title: 'Deneme', scope: [], sections: [] }),
});

test('a wrong or repeated code stops the start and leaves the first definition', () => {
  // A registry of its own keeps these codes out of the shared reportRegistry.
  const registry = new ReportRegistry();
  const first = report('analiz.deneme');
  registry.register(first);
  expect(() => registry.register(report('analiz.deneme'))).toThrow('Rapor iki kez kaydedildi: analiz.deneme');
  // The capital and the underscore both fall outside CODE_PATTERN.
  expect(() => registry.register(report('Analiz_deneme'))).toThrow('Rapor kodu geçersiz');
  expect(registry.list()).toEqual([first]);
});

test.each<[Pick<SessionUser, 'role' | 'permissions' | 'modules'>, RegExp]>([
  [{ role: 'sahip', permissions: [], modules: [] }, /modülünün açık olması gerekir/],
  [{ role: 'sahip', permissions: [], modules: ['analiz'] }, /^açık$/],
  [{ role: 'finans', permissions: ['export'], modules: ['analiz'] }, /yetkisi gerekir/],
  [{ role: 'finans', permissions: ['history'], modules: ['analiz'] }, /yetkisi gerekir/],
  [{ role: 'finans', permissions: ['export', 'history'], modules: ['analiz'] }, /^açık$/],
])('who may produce a report: %j', (rights, reason) => {
  const user = {
    id: 'u',
    username: 'u',
    displayName: 'U',
    allCompanies: true,
    companyIds: [],
    mustChangePassword: false,
    previousLoginAt: null,
  };
  // null means that nothing is locked; it becomes 'açık' so that one regular expression can check
  // either outcome. The code 'a' has no bearing here, since nothing is registered.
  expect(reportLockedReason(report('a'), { ...user, ...rights }) ?? 'açık').toMatch(reason);
});
