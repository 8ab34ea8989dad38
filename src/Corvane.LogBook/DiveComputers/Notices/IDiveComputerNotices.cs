namespace Corvane.LogBook.DiveComputers;

/// <summary>Shows notices about dive computers beside whatever the diver does.</summary>
public interface IDiveComputerNotices
{
    IShownNotice Show(DiveComputerNotice notice);
}
