"""Alerts by number: resources/alerts/NUMBER-short-name.yaml.

    alert: 1105
    text: There is no room for another instrument.
    explanation: Remove one that the score no longer uses.
    kind: caution                  # plain, note, caution or stop
    buttons: [Remove, Cancel]      # the program learns 1, 2, ... in this order; one OK unless told otherwise
    default: 1                     # pressed by Return
    cancel: 2                      # pressed by Escape; without it a lone button, else none
    takes: {name of the file: text}

`takes` lists what the program puts into text and explanation together, as in resources/texts. Packed: the
fields, each ended by a zero byte: kind, default, cancel, text, explanation, the buttons.
"""
from reading import numbered
from texts import check

KINDS = ["plain", "note", "caution", "stop"]
FIELDS = {"alert", "text", "explanation", "kind", "buttons", "default", "cancel", "takes"}


def wrong(alert):
    buttons = alert.get("buttons", ["OK"])
    texts = [alert.get("text"), alert.get("explanation", "")]
    if set(alert) - FIELDS:
        return f"an alert has no {', '.join(sorted(set(alert) - FIELDS))}"
    if not isinstance(buttons, list) or not buttons:
        return "'buttons' is a list"
    if not all(isinstance(text, str) for text in texts + buttons):
        return "this is no text; put quotation marks around it"
    if alert.get("kind", "plain") not in KINDS:
        return f"'kind' is one of {', '.join(KINDS)}"
    if not {alert.get("default", 1), alert.get("cancel", 1)} <= set(range(1, len(buttons) + 1)):
        return "'default' and 'cancel' count the buttons from 1"
    both = "\n".join(texts)
    return check({"text": both, "takes": alert["takes"]} if "takes" in alert else both)[1]


def pack(folder, fault):
    for number, path, alert in numbered(folder, "alert", fault):
        fields = [KINDS.index(alert.get("kind", "plain")), alert.get("default", 1), alert.get("cancel", 0),
                  alert.get("text"), alert.get("explanation", ""), *alert.get("buttons", ["OK"])]
        if complaint := wrong(alert):
            fault(path, 1, complaint)
        else:
            yield number, "".join(f"{field}\0" for field in fields).encode()
