// What html_reader does with a page before it is printed.
#pragma once

// A function of the sheet's width, and of whether that is for the screen. Its answer has the width that the
// page needs, its text, and whether all of it is seen on a sheet; or else the next page, if this one only
// leads there.
inline constexpr char pageScript[] = R"js((function (width, isForScreen) {
    const endName = 'end-of-page';
    const root = document.documentElement;
    const refresh = document.querySelector('meta[http-equiv=refresh i]');
    const next = refresh && /^\s*[0-5]\s*[;,]\s*url\s*=\s*["']?([^"']+)/i.exec(refresh.content);
    if (next && !/^https?:/i.test(next[1]))
        return {next: next[1].trim()};
    if (document.querySelector('frameset') || !document.head || !document.body)
        return {isWhole: false};

    // Printing would choose the styles for paper, and those for narrow windows.
    function adaptMedia(media) {
        if (isForScreen && media && media.mediaText)
            media.mediaText = matchMedia(media.mediaText).matches ? 'all' : 'not all';
    }
    function adaptRules(sheet) {
        let rules;
        try { rules = sheet.cssRules; } catch (error) { return; }
        for (let index = rules.length - 1; index >= 0; --index) {
            const rule = rules[index];
            if (rule instanceof CSSPageRule)
                sheet.deleteRule(index);  // the request says how large the sheets are
            else if (rule instanceof CSSImportRule && rule.styleSheet)
                adaptMedia(rule.media), adaptRules(rule.styleSheet);
            else if (rule.cssRules && !(rule instanceof CSSStyleRule))
                adaptMedia(rule.media), adaptRules(rule);
        }
    }
    for (const sheet of document.styleSheets) {
        adaptMedia(sheet.media);
        adaptRules(sheet);
    }

    // Formulas are unknown to this browser.
    const formulas = `
        math[display=block] { display: block; text-align: center }
        annotation, annotation-xml { display: none }
        mfrac, munder, mover, munderover { display: inline-flex; flex-direction: column; align-items: center;
            vertical-align: middle; padding: 0 .15em }
        mfrac > :first-child { border-bottom: 1px solid; align-self: stretch; text-align: center }
        mover > :nth-child(2), munderover > :nth-child(3) { order: -1 }
        munder > :nth-child(2), mover > :nth-child(2), munderover > :nth-child(n+2) { font-size: 70% }
        msqrt::before, mroot::before { content: "√" }
        msqrt, mroot { display: inline-flex; align-items: center }
        msqrt { border-top: 1px solid }
        mroot > :nth-child(2) { order: -1; font-size: 60%; align-self: start }
        msup > :nth-child(2), msubsup > :nth-child(3) { vertical-align: super; font-size: 70% }
        msub > :nth-child(2), msubsup > :nth-child(2) { vertical-align: sub; font-size: 70% }
        mtable { display: inline-table; vertical-align: middle }
        mtr { display: table-row }
        mtd { display: table-cell; padding: 0 .4em }`;
    const style = document.createElement('style');
    style.textContent = ':where(body) { margin: 24px }';
    if (isForScreen)
        style.textContent += '* { break-before: auto !important; break-after: auto !important }';
    if (document.styleSheets.length === 0)  // lines that the eye can follow
        style.textContent += `body { margin: 24px auto; padding: 0 24px; max-width: 760px; line-height: 1.35;
            font-family: "Noto Sans", sans-serif }`;
    style.textContent += formulas;
    document.head.prepend(style);
    for (const details of document.querySelectorAll('details'))
        details.open = true;

    // A script may show more on a click. Text is shown at once: better too much than a warning that is missing.
    // Menus are not, nor what would cover other text.
    function hasText(box) {
        const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
        while (texts.nextNode())
            if (texts.currentNode.data.trim() !== '' && !texts.currentNode.parentElement.closest(
                    'a, button, form, label, nav, noscript, option, script, style, template, annotation-xml, annotation'))
                return true;
        return false;
    }
    if (document.querySelector('script, [onclick]'))
        for (const box of document.body.querySelectorAll('*')) {
            const look = getComputedStyle(box);
            if (look.display === 'none' && /static|relative/.test(look.position) && hasText(box))
                box.style.setProperty('display', 'revert', 'important');
        }

    // All is read before anything is changed, else each change would lay the page out anew.
    const boxes = [...document.body.querySelectorAll('*')].map(box => {
        const look = getComputedStyle(box);
        const isScrolling = /auto|scroll/.test(look.overflowX + look.overflowY);
        return {box, isScrolling, position: look.position, display: look.display,
                left: parseFloat(look.left), top: parseFloat(look.top),
                font: look.fontFamily.split(',')[0].replace(/["']/g, '').toLowerCase(),
                isWide: isScrolling && box.scrollWidth > 2 * width,
                isCut: isScrolling && box.scrollHeight > box.clientHeight + 1};
    });

    // These fonts have signs in the place of letters, and are missing on most machines.
    const symbols = [
        ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼',
        '\u00A0ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑'];
    const wingdings = {l: '●', n: '■', o: '□', q: '❑', v: '❖', '§': '▪', '¨': '◻', 'Ø': '➢', 'à': '→', 'ß': '←',
                       'á': '↑', 'â': '↓', 'è': '➔', 'ü': '✓', 'û': '✗', 'þ': '☑', 'ý': '☒'};
    function signOf(letter, font) {
        const code = letter.charCodeAt(0) & (letter >= '\uF000' && letter <= '\uF0FF' ? 0xFF : 0xFFFF);
        if (font === 'wingdings')
            return wingdings[String.fromCharCode(code)] || letter;
        return (code < 0xA0 ? symbols[0][code - 0x20] : symbols[1][code - 0xA0]) || letter;
    }
    for (const {box, font} of boxes)
        if (font === 'symbol' || font === 'wingdings')
            for (const text of box.childNodes)
                if (text.nodeType === Node.TEXT_NODE)
                    text.data = [...text.data].map(letter => signOf(letter, font)).join('');

    // Nobody can scroll a box on a sheet, and what is fixed to the window would stand on every sheet.
    for (const {box, position, left, top} of boxes)
        if (position === 'fixed') {
            const before = box.getBoundingClientRect();
            box.style.position = 'absolute';
            const after = box.getBoundingClientRect();
            box.style.left = left + before.left - after.left + 'px';
            box.style.top = top + before.top - after.top + 'px';
        } else if (position === 'sticky') {
            box.style.position = 'static';
        }
    for (const {box, isScrolling, isWide, isCut, display} of boxes) {
        if (!isScrolling)
            continue;
        if (isWide)
            box.style.whiteSpace = 'pre-wrap';
        if (display === 'block')
            box.style.display = 'flow-root';  // floating boxes stay within it
        box.style.minWidth = 0;
        box.style.overflow = 'visible';
        for (let outer = box; isCut && outer && outer !== root; outer = outer.parentElement) {
            outer.style.overflow = 'visible';
            outer.style.height = 'auto';
            outer.style.maxHeight = 'none';
            outer.style.bottom = 'auto';
        }
    }

    // A printed page has the places of those anchors only that it links to.
    const links = document.createElement('div');
    links.style.display = 'none';
    function addLink(name) {
        const link = document.createElement('a');
        link.setAttribute('href', '#' + encodeURIComponent(name));
        links.append(link);
    }
    for (const anchor of document.querySelectorAll('[id], a[name]'))
        addLink(anchor.id || anchor.name);
    const end = document.createElement('div');
    end.id = endName;
    end.style.clear = 'both';
    document.body.append(end);
    // Boxes with a place of their own may reach below the end of the text.
    if (end.getBoundingClientRect().top + scrollY + 32 >= root.scrollHeight || root.scrollHeight <= innerHeight)
        addLink(endName);
    document.body.append(links);
    const text = document.body.innerText.trim();
    return {width: Math.max(root.scrollWidth, document.body.scrollWidth), text: text,
            isWhole: document.images.length > 0 || text !== ''};
}))js";
