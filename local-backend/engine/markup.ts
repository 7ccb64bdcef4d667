const SIGNS: Record<string, string> = { nbsp: ' ', amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };

/** What a formatted text says, line by line. */
export function plainText(markup: string): string {
  const numbered = markup.replace(/<ol>.*?<\/ol>/gs, (list) => {
    let number = 0;
    return list.replace(/<li\b[^>]*>/g, () => `${++number}. `);
  });
  return numbered
    .replace(/<li\b[^>]*>/g, '- ')
    .replace(/<\/(p|li)>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(nbsp|amp|lt|gt|quot|#39);/g, (_, name: string) => SIGNS[name]!)
    .trim();
}

/** Signs that no XML file can hold; pasted texts bring them along. */
const UNWRITABLE = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;
/** A text that people wrote, for a page or an XML file: nothing in it counts as markup. */
export const escaped = (text: string) => text.replace(UNWRITABLE, '').replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
