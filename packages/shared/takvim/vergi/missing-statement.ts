/** Where a payment may stand in statements that nobody has loaded. */
export const missingStatementText = (missing: readonly string[]): string =>
  missing.length ? ` ${missing.join(' ve ')} yüklenmemiş: ödeme orada olabilir, önce ekstreyi yükleyin.` : '';
