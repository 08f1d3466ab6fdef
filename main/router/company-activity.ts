import type { Router } from './router.ts';

/** A sentence that says what is going on with the company's data now, or null. */
export type CompanyActivityProbe = (companyId: string, nowMs: number) => string | null;

const probes = new WeakMap<Router, CompanyActivityProbe[]>();

/** A runtime whose work stands in the way of a company's deletion tells of it from now on. */
export function addCompanyActivityProbe(router: Router, probe: CompanyActivityProbe): void {
  probes.set(router, [...(probes.get(router) ?? []), probe]);
}

export const companyActivityBlockers = (router: Router, companyId: string, nowMs: number): string[] =>
  (probes.get(router) ?? []).flatMap((probe) => probe(companyId, nowMs) ?? []);
