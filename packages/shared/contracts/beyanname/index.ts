/*
 * Joins the contracts of this folder into one tuple that keeps each procedure's own type.
 */
import { uyumBeyanname } from './annex.ts';
import { beyannameContracts } from './beyanname.ts';
import { efaturaXmlContracts } from './efatura-xml.ts';
import { kdvIadeDosyaContracts } from './kdv-iade-dosya.ts';
import { mutabakatContracts } from './mutabakat.ts';
import { mutabakatSonucuContracts } from './mutabakat-sonucu.ts';
import { turetmeContracts } from './turetme.ts';

/**
 * `uyumBeyanname` stands without a spread because it is a single procedure, not a list.
 */
export const beyannameOperations = [
  ...beyannameContracts,
  uyumBeyanname,
  ...turetmeContracts,
  ...efaturaXmlContracts,
  ...kdvIadeDosyaContracts,
  ...mutabakatContracts,
  ...mutabakatSonucuContracts,
] as const;
