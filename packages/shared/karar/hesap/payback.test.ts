/*
 * Pins the payback of flows that, discounted at 40 percent, add up to zero in period 4.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { discountedPaybackPeriod } from './payback.ts';

test('what earns its rate to the kuruş is paid back in its last period', () => {
  const { periods } = discountedPaybackPeriod([-1000, 400, 400, 400, 1400].map(D), D('0.4'));
  expect(periods?.toFixed(2)).toBe('4.00');
});
