// What html_reader does with a page before it is printed.
//
// The answer has the width that the page needs, its text, and whether there is something to see; or else the
// pages that this one only leads to: the next, or those of its frames.
(function () {
    const width = innerWidth;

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

    // The request says how large the sheets are.
    function removePageRules(sheet) {
        let rules;
        try { rules = sheet.cssRules; } catch (error) { return; }
        for (let index = rules.length - 1; index >= 0; --index)
            if (rules[index].type === CSSRule.PAGE_RULE)
                sheet.deleteRule(index);
            else if (rules[index].cssRules && rules[index].type !== CSSRule.STYLE_RULE)
                removePageRules(rules[index]);
    }

    // What moves in or fades in is there at once.
    const stillStyle = `
        :where(body) { margin: 24px; overflow-wrap: break-word }
        *, ::before, ::after { transition: none !important; animation-duration: 0s !important;
            animation-delay: 0s !important; animation-fill-mode: both !important }
        img, svg, tr, figure { break-inside: avoid }`;

    function hasText(box) {
        const texts = box.ownerDocument.createTreeWalker(box, NodeFilter.SHOW_TEXT);
        while (texts.nextNode())
            if (texts.currentNode.data.trim() !== '' && !texts.currentNode.parentElement.closest(
                    'a, button, form, label, nav, noscript, option, script, style, template, annotation-xml, annotation'))
                return true;
        return false;
    }

    // More may be shown on a click, by a script or by the style of what was clicked. Text is shown at once:
    // better too much than a warning that is missing. Menus are not, nor what would cover other text. In a snapshot,
    // scripts and the user have already chosen, and only what fades in when the page is scrolled is still to come.
    function showHiddenText(page) {
        for (const details of page.querySelectorAll('details'))
            details.open = true;
        if (!page.querySelector('script, [onclick], input[type=radio], input[type=checkbox]'))
            return;
        const isSnapshot = 'snapshot' in page.documentElement.dataset;
        const groups = new Set();
        for (const box of page.body.querySelectorAll('*')) {
            const look = getComputedStyle(box);
            const isGone = look.display === 'none';
            const isFolded = look.overflowY === 'hidden' && (look.height === '0px' || look.maxHeight === '0px');
            const isWanted = isGone || isFolded ? !isSnapshot : look.opacity === '0';
            if (!isWanted || !/static|relative/.test(look.position) || !hasText(box))
                continue;
            box.style.setProperty('opacity', '1', 'important');
            if (isFolded)
                box.style.cssText += '; height: auto !important; max-height: none !important';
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
        const isWide = area.left + box.scrollWidth > width;
        const isTable = look.display === 'table';
        const isScrolling = /auto|scroll/.test(look.overflowX + look.overflowY) ||
            isWide && (isTable || box.matches('pre'));
        return {
            box, position: look.position, display: look.display,
            isOutside: /fixed|absolute/.test(look.position) && area.width > 0 && (area.right <= 0 || area.bottom <= 0),
            isScrolling,
            room: !isScrolling || !isWide ? 1
                : isTable ? (width - area.left) / area.width : box.clientWidth / box.scrollWidth,
            isCut: isScrolling && box.scrollHeight > box.clientHeight + 1
        };
    }

    const pictures = 'img, svg, canvas, video';
    function narrowPictures(page) {
        const boxes = [...page.querySelectorAll(pictures)];
        for (const {box, area} of boxes.map(box => ({box, area: box.getBoundingClientRect()})))
            if (area.width > width && !box.matches('svg:not([viewBox])'))  // which would be cut, not smaller
                box.style.cssText += `; min-width: 0; max-width: 100%; height: auto;
                    aspect-ratio: ${area.width} / ${area.height}`;
    }

    // Nobody can scroll a box on a sheet. What is too wide for that gets smaller, and is broken when it could not
    // be read any more.
    const leastSize = 0.5;
    const fitted = new Set();
    function unroll({box, room, isCut, display}) {
        const isFitted = [...fitted].some(other => other.contains(box));
        if (room < 1 && !isFitted) {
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
        [...page.styleSheets].forEach(removePageRules);
        signs.add(page, stillStyle);
        showHiddenText(page);
        narrowPictures(page);
        const boxes = [...page.body.querySelectorAll('*')].map(lookOf);
        for (const {box, isOutside, position, isCut} of boxes)
            if (isOutside)
                box.style.display = 'none';  // a menu that slides in
            else if (/fixed|sticky/.test(position) || position === 'absolute' && isCut)  // would cover other text
                box.style.position = 'static';
        boxes.filter(look => look.isScrolling && !look.isOutside).forEach(unroll);
        return [page.body.innerText, ...texts].join('\n').trim();
    }

    // A wider sheet lays the page out anew. What is centred would move out of it again, and so stays where it is.
    function fitSheet() {
        const root = document.documentElement;
        const neededWidth = () => Math.max(root.scrollWidth, document.body.scrollWidth);
        const needed = neededWidth();
        root.style.width = needed + 'px';
        root.style.width = neededWidth() > needed ? width + 'px' : '';
        return needed;
    }

    const next = nextPage();
    const frames = document.querySelectorAll('frame');
    if (next || frames.length > 0)
        return {next: next, frames: next ? [] : pagesOfFrames(frames)};
    if (!document.head || !document.body)
        return {isSeen: false};
    const text = prepare(document);
    return {text: text, width: fitSheet(), isSeen: text !== '' || document.querySelector(pictures) !== null};
})();
