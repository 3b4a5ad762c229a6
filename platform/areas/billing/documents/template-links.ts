// Takes the links to templates elsewhere out of a clinic's own Word file. Otherwise every device that opens an invoice
// fetches such a template, with its macros.
import { DOMParser, type Element, XMLSerializer } from "@xmldom/xmldom";
import type PizZip from "pizzip";

export function dropTemplateLinks(zip: PizZip): void {
  for (const { name } of zip.file(/\.rels$/i)) {
    const hadLink = drop(zip, name, (element) =>
      /attachedTemplate/i.test(element.getAttribute("Type") ?? ""),
    );
    // Word calls a file damaged whose settings name a link that isn't there.
    const settings = name.replace(/_rels\/([^/]*)\.rels$/i, "$1");
    if (hadLink) drop(zip, settings, ({ localName }) => localName === "attachedTemplate");
  }
}

function drop(zip: PizZip, name: string, isLink: (element: Element) => boolean): boolean {
  const part = zip.file(name);
  if (!part) return false;
  const xml = new DOMParser().parseFromString(part.asText().replace(/^\ufeff/, ""), "text/xml");
  const links = [...xml.getElementsByTagName("*")].filter(isLink);
  for (const link of links) link.parentNode?.removeChild(link);
  if (links.length > 0) zip.file(name, new XMLSerializer().serializeToString(xml));
  return links.length > 0;
}
