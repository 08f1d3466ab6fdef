/*
 * Checks by example texts that an exchange counts as the company's own money only while no other
 * party is named.
 */
import { expect, test } from 'vitest';
import { isExchange, namesOnly } from './own-transfers.ts';

test.each([
  ['DTH SATIŞ USD', true, true],
  ['Dolar satışı', true, true],
  ['DÖVİZ ALIŞ Ege Cam', true, false],
  ['Euro alışveriş merkezi', false, false],
  ['HESABIMDAN', false, true],
  ['HESABIMDAN HAVALE EGE CAM', false, false],
])('“%s” exchanges currency: %s, and is the company’s own money alone: %s', (text, exchanges, isOwn) => {
  // Without alsoExchanges the first two rows would give false.
  const isOwnMoney = namesOnly('Ada Tekstil', ['Ziraat Bankası'], { alsoExchanges: true });
  expect([isExchange(text), isOwnMoney(text)]).toEqual([exchanges, isOwn]);
});
