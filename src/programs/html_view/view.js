// What the viewer asks of the page that it shows.
var viewer = {
    // The documents of the page and of its frames
    pages: function (page = document) {
        const frames = [...page.querySelectorAll('iframe, frame')].map(frame => frame.contentDocument);
        return [page, ...frames.filter(inner => inner && inner.body).flatMap(inner => viewer.pages(inner))];
    },

    // The address and the text of the page as it is now, with what was chosen and typed. When it is made of frames,
    // the largest of them is what the user reads.
    snapshot: function () {
        const areaOf = frame => frame.clientWidth * frame.clientHeight;
        const frames = [...document.querySelectorAll('frame')].filter(frame => frame.contentDocument);
        frames.sort((a, b) => areaOf(b) - areaOf(a));
        const page = frames.length > 0 ? frames[0].contentDocument : document;
        for (const field of page.querySelectorAll('input:not([type=password]):not([type=file])')) {
            field.setAttribute('value', field.value);
            field.toggleAttribute('checked', field.checked);
        }
        for (const field of page.querySelectorAll('textarea'))
            field.defaultValue = field.value;
        for (const choice of page.querySelectorAll('option'))
            choice.toggleAttribute('selected', choice.selected);
        const copy = page.documentElement.cloneNode(true);
        copy.dataset.snapshot = '';  // its scripts have run
        for (const mark of copy.querySelectorAll('mark[data-hit]'))
            mark.replaceWith(...mark.childNodes);
        for (const box of copy.querySelectorAll('noscript'))
            box.remove();
        return [page.URL, (page.compatMode === 'CSS1Compat' ? '<!DOCTYPE html>' : '') + copy.outerHTML];
    },

    // The outer ones first
    foldsAround: function (box) {
        const folds = [];
        for (let fold = box.closest('details:not([open])'); fold; fold = fold.parentElement.closest('details:not([open])'))
            folds.unshift(fold);
        return folds;
    },

    anchors: function () {
        const places = {};
        for (const anchor of document.querySelectorAll('[id], a[name]')) {
            const seen = viewer.foldsAround(anchor)[0] || anchor;
            places[anchor.id || anchor.name] = seen.getBoundingClientRect().top + scrollY;
        }
        return places;
    },

    // What is seen of the text. A word may go on behind the end of a piece, but not of a block.
    pieces: [],
    text: function () {
        const inline = 'a, abbr, b, big, code, em, font, i, kbd, mark, s, small, span, strong, sub, sup, tt, u, var, wbr';
        let text = '';
        let block = null;
        viewer.pieces = [];
        for (const page of viewer.pages()) {
            const nodes = page.createTreeWalker(page.body, NodeFilter.SHOW_TEXT);
            while (nodes.nextNode()) {
                const piece = nodes.currentNode;
                let around = piece.parentElement;
                const isSeen = around.getClientRects().length > 0 || viewer.foldsAround(around).length > 0;
                if (!isSeen || around.matches('script, style'))
                    continue;
                while (around.matches(inline) && around.parentElement)
                    around = around.parentElement;
                if (around !== block)
                    text += '\n';
                block = around;
                viewer.pieces.push({piece: piece, start: text.length, end: text.length + piece.data.length});
                text += piece.data;
            }
        }
        return text;
    },

    unmark: function () {
        for (const page of viewer.pages())
            for (const mark of page.querySelectorAll('mark[data-hit]')) {
                const around = mark.parentNode;
                mark.replaceWith(...mark.childNodes);
                around.normalize();
            }
    },

    // The places are pairs of a start and an end in the text, in their order.
    mark: function (places, color) {
        let last = viewer.pieces.length - 1;
        for (let hit = places.length - 1; hit >= 0; --hit) {
            const [start, end] = places[hit];
            while (last > 0 && viewer.pieces[last].start >= end)
                --last;
            for (let index = last; index >= 0 && viewer.pieces[index].end > start; --index) {
                const piece = viewer.pieces[index];
                const range = piece.piece.ownerDocument.createRange();
                range.setStart(piece.piece, Math.max(0, start - piece.start));
                range.setEnd(piece.piece, Math.min(end, piece.end) - piece.start);
                const mark = piece.piece.ownerDocument.createElement('mark');
                mark.dataset.hit = hit;
                mark.style.cssText = 'color: inherit; background: ' + color;
                range.surroundContents(mark);
            }
        }
    },

    // Answers with the place of the mark, and with how far the page has been scrolled for it.
    showMark: function (hit, color, otherColor) {
        let place = 0;
        for (const page of viewer.pages())
            for (const mark of page.querySelectorAll('mark[data-hit]')) {
                const isChosen = mark.dataset.hit === String(hit);
                mark.style.background = isChosen ? color : otherColor;
                if (!isChosen)
                    continue;
                viewer.foldsAround(mark).forEach(fold => fold.open = true);
                mark.scrollIntoView({block: 'center', inline: 'nearest', behavior: 'instant'});
                place = mark.getBoundingClientRect().top + scrollY;
            }
        return [place, scrollY];
    },

    // An anchor there becomes the target of the page, which may keep room for it below a header. Opens the fold that
    // it leads to.
    scrollTo: function (top, scrolled) {
        document.documentElement.style.scrollBehavior = 'auto';
        scrollTo(0, top);
        const anchor = Object.entries(viewer.anchors()).find(([, place]) => top > 0 && Math.abs(place - top) < 1);
        if (anchor)
            location.replace('#' + encodeURIComponent(anchor[0]));
        for (const fold of top > 0 ? document.querySelectorAll('details:not([open])') : [])
            if (Math.abs(fold.getBoundingClientRect().top + scrollY - top) < 2)
                fold.open = true;
        if (scrolled !== undefined)
            scrollTo(0, scrolled);
        return scrollY;
    },

    // A page is loading until the last script has closed what it writes, in a frame for example. Many never do: so
    // this does when nothing more comes.
    closeWritten: function (before) {
        const pages = viewer.pages();
        const sizes = pages.map(page => page.querySelectorAll('*').length).join();
        if (sizes === before)
            pages.forEach(page => page.close());  // one that comes from a file stays as it is
        if (document.readyState !== 'complete')
            setTimeout(viewer.closeWritten, 100, sizes);
    }
};

// Lines that the eye can follow
signs.add(document, '', 'body { margin: 24px auto; padding: 0 24px; max-width: 760px }');
viewer.closeWritten();

// Chromium would load what these lead to, and tell nobody.
addEventListener('click', event => {
    const link = event.target.closest ? event.target.closest('a[download]') : null;
    if (link)
        link.removeAttribute('download');
}, true);
