// What html_reader does with a page before it is printed.
//
// A function of the sheet's width, and of whether that is for the screen. Its answer has the width that the page
// needs, its text, and whether there is something to see; or else the pages that this one only leads to: the
// next, or those of its frames.
(function (width, isForScreen) {
    const endName = 'end-of-page';

    function nextPage() {
        const refresh = document.querySelector('meta[http-equiv=refresh i]');
        const next = refresh && /^\s*[0-5]\s*[;,]\s*url\s*=\s*["']?([^"']+)/i.exec(refresh.content);
        return next && !/^https?:/i.test(next[1]) ? next[1].trim() : '';
    }

    function pagesOfFrames(frames) {
        return [...frames].flatMap(frame => {
            const inner = frame.contentDocument ? frame.contentDocument.querySelectorAll('frame') : [];
            return inner.length > 0 ? pagesOfFrames(inner) : [frame.src];
        });
    }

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
            if (rule.type === CSSRule.PAGE_RULE)
                sheet.deleteRule(index);  // the request says how large the sheets are
            else if (rule.type === CSSRule.IMPORT_RULE && rule.styleSheet)
                adaptMedia(rule.media), adaptRules(rule.styleSheet);
            else if (rule.cssRules && rule.type !== CSSRule.STYLE_RULE)
                adaptMedia(rule.media), adaptRules(rule);
        }
    }

    // Formulas are unknown to this browser.
    const formulaStyle = `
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
    // What moves in or fades in is there at once.
    const stillStyle = `
        *, ::before, ::after { transition: none !important; animation-duration: 0s !important;
            animation-delay: 0s !important; animation-fill-mode: both !important }`;
    const endlessStyle = '* { break-before: auto !important; break-after: auto !important }';
    // Lines that the eye can follow
    const readingStyle = `
        body { margin: 24px auto; padding: 0 24px; max-width: 760px; line-height: 1.35;
            font-family: "Noto Sans", sans-serif }`;

    function addStyles(page) {
        const style = page.createElement('style');
        style.textContent = ':where(body) { margin: 24px }' + stillStyle + formulaStyle +
            (isForScreen ? endlessStyle : '') + (page.styleSheets.length === 0 ? readingStyle : '');
        page.head.prepend(style);
    }

    function hasText(box) {
        const texts = box.ownerDocument.createTreeWalker(box, NodeFilter.SHOW_TEXT);
        while (texts.nextNode())
            if (texts.currentNode.data.trim() !== '' && !texts.currentNode.parentElement.closest(
                    'a, button, form, label, nav, noscript, option, script, style, template, annotation-xml, annotation'))
                return true;
        return false;
    }

    // More may be shown on a click, by a script or by the style of what was clicked. Text is shown at once:
    // better too much than a warning that is missing. Menus are not, nor what would cover other text.
    function showHiddenText(page) {
        for (const details of page.querySelectorAll('details'))
            details.open = true;
        if (!page.querySelector('script, [onclick], input[type=radio], input[type=checkbox]'))
            return;
        const groups = new Set();
        for (const box of page.body.querySelectorAll('*')) {
            const look = getComputedStyle(box);
            const isGone = look.display === 'none';
            if (!isGone && look.opacity !== '0' || !/static|relative/.test(look.position) || !hasText(box))
                continue;
            box.style.setProperty('opacity', '1', 'important');
            if (isGone) {
                box.style.setProperty('display', 'revert', 'important');
                groups.add(box.parentElement);
            }
        }
        groups.forEach(nameTabs);
    }

    // The label of a tab stands before it, or above with those of the others.
    function nameTabs(group) {
        const above = group.previousElementSibling;
        const labels = above ? above.querySelectorAll('label, [role=tab]') : [];
        const tabs = [...group.children].filter(box => box.matches('div, section'));
        for (const [index, tab] of tabs.entries()) {
            const label = labels.length === tabs.length ? labels[index] : tab.previousElementSibling;
            if (!label || !label.matches('label, [role=tab]'))
                continue;
            const title = tab.ownerDocument.createElement('b');
            title.textContent = label.textContent;
            title.style.display = 'block';
            tab.prepend(title);
            label.style.display = 'none';
        }
    }

    // All is read before anything is changed, else each change would lay the page out anew.
    function lookOf(box) {
        const look = getComputedStyle(box);
        const area = box.getBoundingClientRect();
        const isScrolling = /auto|scroll/.test(look.overflowX + look.overflowY);
        return {
            box, position: look.position, display: look.display, left: parseFloat(look.left), top: parseFloat(look.top),
            font: look.fontFamily.split(',')[0].replace(/["']/g, '').toLowerCase(),
            isOutside: /fixed|absolute/.test(look.position) && area.width > 0 && (area.right <= 0 || area.bottom <= 0),
            isScrolling,
            room: isScrolling && area.left + box.scrollWidth > width ? box.clientWidth / box.scrollWidth : 1,
            isCut: isScrolling && box.scrollHeight > box.clientHeight + 1
        };
    }

    // Nobody can scroll a box on a sheet. What is too wide for that gets smaller, and is broken when it could not
    // be read any more.
    const leastSize = 0.5;
    const fitted = new Set();
    function unroll({box, room, isCut, display}) {
        let outer = box.parentElement;
        while (outer && !fitted.has(outer))
            outer = outer.parentElement;
        if (room < 1 && !outer) {
            fitted.add(box);
            box.style.zoom = Math.max(room, leastSize);
            for (const text of room < leastSize ? [box, ...box.querySelectorAll('pre')] : [])
                text.style.whiteSpace = 'pre-wrap';
        }
        if (display === 'block')
            box.style.display = 'flow-root';  // floating boxes stay within it
        box.style.minWidth = 0;
        box.style.overflow = 'visible';
        for (let outer = box; isCut && outer.parentElement; outer = outer.parentElement) {
            outer.style.overflow = 'visible';
            outer.style.height = 'auto';
            outer.style.maxHeight = 'none';
            outer.style.bottom = 'auto';
        }
    }

    // What is fixed to the window would stand on every sheet.
    function release({box, position, left, top}) {
        if (position === 'sticky')
            box.style.position = 'static';
        if (position !== 'fixed')
            return;
        const before = box.getBoundingClientRect();
        box.style.position = 'absolute';
        const after = box.getBoundingClientRect();
        box.style.left = left + before.left - after.left + 'px';
        box.style.top = top + before.top - after.top + 'px';
    }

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

    function writeSigns({box, font}) {
        if (font === 'symbol' || font === 'wingdings')
            for (const text of box.childNodes)
                if (text.nodeType === Node.TEXT_NODE)
                    text.data = [...text.data].map(letter => signOf(letter, font)).join('');
    }

    // Frames within the page come first: they get as high as their own pages.
    function prepare(page) {
        const texts = [];
        for (const frame of page.querySelectorAll('iframe')) {
            if (!frame.contentDocument || !frame.contentDocument.head || !frame.contentDocument.body)
                continue;
            texts.push(prepare(frame.contentDocument));
            const height = frame.contentDocument.documentElement.scrollHeight;
            frame.style.height = Math.max(frame.clientHeight, height) + 'px';
        }
        for (const sheet of page.styleSheets) {
            adaptMedia(sheet.media);
            adaptRules(sheet);
        }
        addStyles(page);
        showHiddenText(page);
        const boxes = [...page.body.querySelectorAll('*')].map(lookOf);
        boxes.forEach(writeSigns);
        for (const look of boxes)
            if (look.isOutside)
                look.box.style.display = 'none';  // a menu that slides in
            else
                release(look);
        boxes.filter(look => look.isScrolling && !look.isOutside).forEach(unroll);
        return [page.body.innerText, ...texts].join('\n').trim();
    }

    // A printed page has the places of those anchors only that it links to.
    function addLinks() {
        const root = document.documentElement;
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
    }

    const next = nextPage();
    const frames = document.querySelectorAll('frame');
    if (next || frames.length > 0)
        return {next: next, frames: next ? [] : pagesOfFrames(frames)};
    if (!document.head || !document.body)
        return {isSeen: false};
    const text = prepare(document);
    addLinks();
    return {text: text, width: Math.max(document.documentElement.scrollWidth, document.body.scrollWidth),
            isSeen: document.images.length > 0 || text !== ''};
})
