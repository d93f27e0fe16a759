const VOCABULARY = 'http://cv.iptc.org/newscodes/digitalsourcetype/'

/** What a file's own metadata says when it, or a part of it, was made by AI. */
export const GENERATED_MARKS = [
  `${VOCABULARY}trainedAlgorithmicMedia`,
  `${VOCABULARY}compositeWithTrainedAlgorithmicMedia`,
]

/** The metadata packet that says so, as all formats hold it. */
export const generatedMediaPacket = `<?xpacket begin="\uFEFF" id="W5M0MpCehiHzreSzNTczkc9d"?>
<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about="" xmlns:Iptc4xmpExt="http://iptc.org/std/Iptc4xmpExt/2008-02-29/">
<Iptc4xmpExt:DigitalSourceType>${GENERATED_MARKS[0]}</Iptc4xmpExt:DigitalSourceType>
</rdf:Description></rdf:RDF></x:xmpmeta>
<?xpacket end="r"?>`
