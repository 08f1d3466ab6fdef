/*
 * Checks how ledger versions and start values become the corporate rate, and how the reduced rate
 * and its status follow from two parameters. Everything is resolved for one fixed day.
 */
import { expect, test } from 'vitest';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { resolveIncentiveParameters, taxRatesOf } from './parameters.ts';

/**
 * The changes are spread last, so they can replace even the code; the reduction rate below is
 * built that way.
 */
const version = (value: string, changes: Partial<ParameterVersion> = {}): ParameterVersion => ({
  code: 'KV_ORANI',
  value,
  validFrom: '2025-01-01',
  basis: 'KVK md. 32',
  status: 'ONAYLI',
  ...changes,
});
/**
 * The source is returned with the number because a rate of 0.25 can come from the ledger's 1/4 or
 * from the start value.
 */
const corporateRate = (...ledger: ParameterVersion[]) => {
  const found = resolveIncentiveParameters(ledger, '2026-03-01').corporateRate;
  return found && [found.value.toNumber(), found.source];
};

test.each([
  ['the ledger’s value', [version('0,23')], [0.23, 'defter']],
  ['a fraction', [version('1/4')], [0.25, 'defter']],
  [
    'the start value while versions of one day disagree',
    [version('0.23'), version('0.24')],
    [0.25, 'varsayilan'],
  ],
  ['nothing in place of a value that can’t be read', [version('yüzde yirmi beş')], null],
])('the corporate rate is %s', (_, ledger, expected) => {
  expect(corporateRate(...ledger)).toEqual(expected);
});

test('the reduced rate is an estimate until both its values are approved', () => {
  const reduction = { code: 'TESVIK_VERGI_INDIRIM_ORANI' };
  // Only the reduction's status varies; the corporate rate stays approved, so one unapproved value
  // is enough for an estimate.
  const rates = (status: ParameterVersion['status']) =>
    taxRatesOf(
      resolveIncentiveParameters([version('0.25'), version('0.5', { ...reduction, status })], '2026-03-01'),
    );
  expect(rates('ONAYLI')?.figures.reduced).toMatchObject({
    status: 'kesin',
    note: 'İndirimli oran = %25,00 × (1 − %50) = %12,50.',
  });
  expect(rates('DOGRULANMALI')?.figures.reduced.status).toBe('tahmini');
  const unreadable = version('yarısı', reduction);
  // The ledger has no corporate rate here, so the start value fills it and only the reduction
  // stays unresolved.
  const without = resolveIncentiveParameters([unreadable], '2026-03-01');
  expect(taxRatesOf(without)).toBeNull();
  expect(without.unresolved()).toEqual([reduction.code]);
});
