// What html_reader does with a page before it is printed.
#pragma once

// A function of the wanted width and of whether the page is for the screen. Its answer has the width that the
// page needs, and whether all of the page is seen on paper.
inline constexpr char pageScript[] = R"js((function (width, isForScreen) {
    const endName = 'end-of-page';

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
    const style = document.createElement('style');
    if (!isForScreen)
        style.textContent = ':where(body) { margin: 0 }';
    else if (document.styleSheets.length === 0)  // lines that the eye can follow
        style.textContent = 'body { margin: 24px auto; padding: 0 24px; max-width: 760px; line-height: 1.35 }';
    else
        style.textContent = ':where(body) { margin: 24px }';
    if (isForScreen)
        style.textContent += '* { break-before: auto !important; break-after: auto !important }';
    document.head.prepend(style);

    // Nobody can open or scroll a box on paper.
    for (const details of document.querySelectorAll('details'))
        details.open = true;
    function stayInPlace(box, look) {
        const before = box.getBoundingClientRect();
        box.style.position = 'absolute';
        const after = box.getBoundingClientRect();
        box.style.left = parseFloat(look.left) + before.left - after.left + 'px';
        box.style.top = parseFloat(look.top) + before.top - after.top + 'px';
    }
    const boxes = [...document.body.querySelectorAll('*')].map(box => [box, getComputedStyle(box)]);
    for (const [box, look] of boxes) {
        if (look.position === 'fixed')
            stayInPlace(box, look);
        else if (look.position === 'sticky')
            box.style.position = 'static';
    }
    const cut = boxes.filter(([box, look]) => /auto|scroll/.test(look.overflowX + look.overflowY) &&
        (box.scrollHeight > box.clientHeight + 1 || box.scrollWidth > box.clientWidth + 1));
    for (const [box] of cut) {
        if (box.scrollWidth > 2 * width)
            box.style.whiteSpace = 'pre-wrap';
        for (let outer = box; outer && outer !== document.documentElement; outer = outer.parentElement) {
            outer.style.overflow = 'visible';
            if (box.scrollHeight > box.clientHeight + 1) {
                outer.style.height = 'auto';
                outer.style.maxHeight = 'none';
                outer.style.bottom = 'auto';
            }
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
    const root = document.documentElement;
    const height = root.scrollHeight;
    const end = document.createElement('div');
    end.id = endName;
    end.style.clear = 'both';
    document.body.append(end);
    if (end.getBoundingClientRect().top + scrollY + 32 >= height || height <= innerHeight)
        addLink(endName);
    document.body.append(links);
    return {width: Math.max(root.scrollWidth, document.body.scrollWidth),
            isWhole: !document.querySelector('frameset') && document.body.innerText.trim() + document.images.length !== '0'};
}))js";
