/** "28 oranın 24 tanesi hesaplandı." */
export const ratioCountSentence = (count: number, calculated: number): string =>
  calculated === count
    ? `${count} oranın tamamı hesaplandı.`
    : `${count} oranın ${calculated} tanesi hesaplandı.`;
