/** An Excel 97-2003 workbook that can't be read; the message is for the user. */
export class XlsFormatError extends Error {
  override name = 'XlsFormatError';
}
