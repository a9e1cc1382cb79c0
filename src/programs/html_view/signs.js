// What Chromium can't show by itself: formulas, and fonts that have signs in the place of letters.
var signs = {
    formulaStyle: `
        math[display=block] { display: block; text-align: center }
        semantics > :not(:first-child) { display: none }
        :where(semantics > :first-child) { display: inline }
        mspace { display: inline-block }
        mphantom { visibility: hidden }
        mfrac, munder, mover, munderover { display: inline-flex; flex-direction: column; align-items: center;
            vertical-align: middle; padding: 0 .15em }
        mfrac > :first-child { border-bottom: 1px solid; align-self: stretch; text-align: center }
        mover > :nth-child(2), munderover > :nth-child(3) { order: -1 }
        munder > :nth-child(2), mover > :nth-child(2), munderover > :nth-child(n+2) { font-size: 70% }
        msqrt::before, mroot::before { content: "√" }
        msqrt, mroot { display: inline-flex; align-items: center }
        msqrt { border-top: 1px solid }
        mroot > :nth-child(2) { order: -1; font-size: 60%; align-self: start }
        msup > :nth-child(2), msubsup > :nth-child(3), mmultiscripts > :nth-child(3) {
            vertical-align: super; font-size: 70% }
        msub > :nth-child(2), msubsup > :nth-child(2), mmultiscripts > :nth-child(2) {
            vertical-align: sub; font-size: 70% }
        mtable { display: inline-table; vertical-align: middle }
        mtr { display: table-row }
        mtd { display: table-cell; padding: 0 .4em }`,
    // For pages without a style
    readingStyle: `
        body { margin: 24px; line-height: 1.35; font-family: "Noto Sans", sans-serif }`,

    symbols: [
        ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼',
        '\u00A0ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑'],
    wingdings: {l: '●', n: '■', o: '□', q: '❑', v: '❖', '§': '▪', '¨': '◻', 'Ø': '➢', 'à': '→', 'ß': '←',
                'á': '↑', 'â': '↓', 'è': '➔', 'ü': '✓', 'û': '✗', 'þ': '☑', 'ý': '☒'},

    signOf: function (letter, font) {
        const code = letter.charCodeAt(0) & (letter >= '\uF000' && letter <= '\uF0FF' ? 0xFF : 0xFFFF);
        if (font === 'wingdings')
            return signs.wingdings[String.fromCharCode(code)] || letter;
        return (code < 0xA0 ? signs.symbols[0][code - 0x20] : signs.symbols[1][code - 0xA0]) || letter;
    },

    writeSigns: function (page) {
        if (!/\bsymbol\b|\bwingdings\b/i.test(page.documentElement.outerHTML))
            return;
        const boxes = [...page.body.querySelectorAll('*')].map(
            box => ({box, font: getComputedStyle(box).fontFamily.split(',')[0].replace(/["']/g, '').toLowerCase()}));
        for (const {box, font} of boxes)
            if (font === 'symbol' || font === 'wingdings')
                for (const text of box.childNodes)
                    if (text.nodeType === Node.TEXT_NODE)
                        text.data = [...text.data].map(letter => signs.signOf(letter, font)).join('');
    },

    add: function (page, style, styleOfPlainPages = '') {
        if (!page.head || !page.body || page.querySelector('frameset'))
            return;
        const added = page.createElement('style');
        const hasStyle = page.querySelector('style, link[rel~=stylesheet i]');  // maybe still on its way
        added.textContent = signs.formulaStyle + style +
            (hasStyle ? '' : signs.readingStyle + styleOfPlainPages);
        page.head.prepend(added);
        for (const space of page.querySelectorAll('mspace[width]'))
            space.style.width = space.getAttribute('width');
        signs.writeSigns(page);
    }
};
