// PDFs of any length and oddity for tests and the bench, written by hand because no printer makes such files.

interface Oddities {
  pages?: number;
  /** Width and height in points. */
  size?: string;
  /** Further members of the catalog, and of the trailer. */
  catalog?: string;
  trailer?: string;
  /** A grey JPEG 2000 of 64 by 64 pixels, as hexadecimal digits, which is drawn on every page. */
  scan?: string;
}

/** The font is not embedded, so a renderer needs its character maps to find out what the page says. */
const CHINESE_FONT = `<</Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [
  <</Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light
  /CIDSystemInfo <</Registry (Adobe) /Ordering (GB1) /Supplement 2>>
  /FontDescriptor <</Type /FontDescriptor /FontName /STSong-Light /Flags 6>>>>]>>`;

const streamOf = (content: string, members = ''): string =>
  `<<${members} /Length ${content.length}>> stream\n${content}\nendstream`;

const drawingOf = (page: number, scan?: string): string => {
  const text = Buffer.from(`第${page}页`, 'utf16le').swap16().toString('hex');
  return streamOf(`BT /Song 90 Tf 60 700 Td <${text}> Tj ET ${scan ? 'q 400 0 0 400 60 100 cm /Scan Do Q' : ''}`);
};

const pictureOf = (scan: string): string =>
  streamOf(
    scan,
    `/Type /XObject /Subtype /Image /Width 64 /Height 64 /ColorSpace /DeviceGray /BitsPerComponent 8
    /Filter [/ASCIIHexDecode /JPXDecode]`,
  );

/** Page N says "第N页". */
export const plainPdf = (oddities: Oddities = {}): Buffer => {
  const { pages = 1, size = '595 842', catalog = '', trailer = '', scan } = oddities;
  const numbers = Array.from({ length: pages }, (_, place) => 4 + 2 * place);
  const resources = `<</Font <</Song 3 0 R>> /XObject <</Scan ${4 + 2 * pages} 0 R>>>>`;
  const objects = [
    `<</Type /Catalog /Pages 2 0 R ${catalog}>>`,
    `<</Type /Pages /Count ${pages} /Kids [${numbers.map((number) => `${number} 0 R`).join(' ')}]>>`,
    CHINESE_FONT,
    ...numbers.flatMap((number, place) => [
      `<</Type /Page /Parent 2 0 R /MediaBox [0 0 ${size}] /Resources ${resources} /Contents ${number + 1} 0 R>>`,
      drawingOf(place + 1, scan),
    ]),
    ...(scan ? [pictureOf(scan)] : []),
  ];
  let text = '%PDF-1.4\n';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [place, object] of objects.entries()) {
    table += `${String(text.length).padStart(10, '0')} 00000 n \n`;
    text += `${place + 1} 0 obj\n${object}\nendobj\n`;
  }
  const ending = `trailer\n<</Size ${objects.length + 1} /Root 1 0 R ${trailer}>>\nstartxref\n${text.length}\n%%EOF\n`;
  return Buffer.from(text + table + ending);
};
