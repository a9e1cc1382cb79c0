// The viewer loads each document anew, so it alone knows the way back. A page may ask for it after a click.
{
    const go = History.prototype.go;

    History.prototype.back = function () {
        if (!top.navigator.userActivation.hasBeenActive)
            return;
        if (window.event)
            event.preventDefault();  // the button's link or form would lead on
        location.href = 'viewer:back';
    };

    History.prototype.go = function (steps) {
        if (Number(steps) === -1)
            this.back();
        else
            go.call(this, steps);
    };
}
