// What folded names of accounts, products and payments say of what stands among loans.

/** Of a folded name among loans and banks' products, as "Bonus Business Kart" or "K.Kartı": what the company has paid for with its card. */
export const COMPANY_CARD = /\bk(?:redi|k|\.)? ?kart|\bkart(?:i|lar\w*)?\b|\bcard\b/;
/** Of a folded name among loans: interest that is owed beside the principal. */
export const ACCRUED_INTEREST =
  /\bfaiz.*(tahakkuk|reeskont|karsilig)|\b(tahakkuk|reeskont).*faiz|\b(birikmis|islemis|odenecek) faiz/;
/** "Fin. kir." and "Lizing" as well. */
export const LEASING = /\b(?:leasing|lizing|fin(?:ansal)?[. ]{1,2}kir(?:alama)?\b)/;
