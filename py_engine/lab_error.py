class LabError(ValueError):
    """Why there is no result, in a message that the trader reads. What Python itself raises he could not read."""
