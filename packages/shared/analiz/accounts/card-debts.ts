/** Of a folded name among loans and banks' products, as "Bonus Business Kart" or "K.Kartı": what the company has paid for with its card. */
export const COMPANY_CARD = /\bk(?:redi|k|\.)? ?kart|\bkart(?:i|lar\w*)?\b|\bcard\b/;
