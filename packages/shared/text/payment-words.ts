/** Of a payment in a ledger: it may name the invoice that it pays, and isn't one. */
export const PAYMENT_WORDS = String.raw`\b(?:tahsil|odeme|odendi|havale|hvl\b|eft|fast\b|dbs\b|cek|senet)`;
